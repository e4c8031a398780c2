// "Remove" alone does not say whom. The title of the row around a button does.

let titleCount = 0

function describe(button: HTMLElement | null, title: Element | null | undefined): void {
  if (!title || button?.hasAttribute('aria-describedby')) return
  title.id ||= `title-${++titleCount}`
  button?.setAttribute('aria-describedby', title.id)
}

/** In a list: by the row's title, or by the author of the message or post. */
export function describeByRow(button: HTMLElement | null): void {
  describe(button, button?.closest('.list-group-item')?.querySelector('.row-title, .message-meta'))
}

/** Among uploads, every link is called "Picture" or "Document": the file's name tells them apart. */
export function describeFileLink(item: HTMLElement | null): void {
  describe(item?.querySelector('a') ?? null, item?.querySelector('.setting-label'))
}

/** In an editor: by the label of the field beside it. */
export function describeByField(button: HTMLElement | null): void {
  describe(button, button?.closest('.field-line')?.querySelector('label'))
}
