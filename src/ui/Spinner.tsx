// Signs that something is on its way.

/** Only the sign, for where a text beside it says what is awaited. */
export function Spinner() {
  return <span className="spinner" />
}

/** Stands in for content that has not arrived yet. */
export function Loading({ label = 'Loading' }: { label?: string }) {
  return (
    <p className="loading" role="status" aria-label={label}>
      <Spinner />
    </p>
  )
}
