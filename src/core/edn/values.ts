// The values of EDN, the notation of media references and saved files.

export class Keyword {
  /** With its namespace, without the colon. */
  readonly name: string

  constructor(name: string) {
    this.name = name
  }

  toJSON(): string {
    return this.name
  }
}

export class EdnUuid {
  readonly text: string

  constructor(text: string) {
    this.text = text
  }

  toJSON(): string {
    return this.text
  }
}

/** A symbol or a character. We use neither, so one is kept as it was written and printed back the same way. */
export class EdnLiteral {
  readonly text: string

  constructor(text: string) {
    this.text = text
  }

  toJSON(): string {
    return this.text
  }
}

type EdnScalar = null | boolean | number | string | Date | Keyword | EdnUuid | EdnLiteral

/** Lists and vectors are equal in EDN, and both are arrays here. */
export type Edn = EdnScalar | Edn[] | Set<Edn> | Map<Edn, Edn>

/** A name without blanks or signs that would end it, with at most one namespace before it. */
export function isKeywordName(name: string): boolean {
  return /^(?!:|.*:$)[^\s,;"\\()[\]{}^@~`/]+(?:\/[^\s,;"\\()[\]{}^@~`/]+)?$/.test(name)
}
