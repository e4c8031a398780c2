// The service keeps the translations of a text under two-letter language codes.

type Translations = Readonly<Record<string, string>> | null | undefined

/** For a device that does not tell its language. */
export const defaultLanguage = 'en'

/** "de-AT" gives "de". */
export function getLanguageCode(language: string | null): string {
  return (language ?? defaultLanguage).slice(0, 2)
}

export function findTranslation(translations: Translations, language: string | null): string | undefined {
  return translations?.[getLanguageCode(language)]
}
