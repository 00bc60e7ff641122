interface HeardCountProps {
  count: number
  /** Not while the search is under way. */
  isKnown: boolean
}

/** Tells whoever listens that a search has ended, and what it has found. */
export const HeardCount = ({ count, isKnown }: HeardCountProps) => (
  <p role="status" className="sr-only">
    {isKnown && `${count} 条结果`}
  </p>
)
