/** For a record whose states are told apart by their time: no two of them share one. */
export const laterThan = (before: Date, now: Date): Date => (now > before ? now : new Date(before.getTime() + 1))
