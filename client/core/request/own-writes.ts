/** Enough for what is done within the second that the service takes to tell of it. */
const remembered = 200
const ids = new Set<string>()

/** The service tells everybody of a change, with the id of the request that made it. */
export function noteOwnWrite({ headers }: Response): void {
  const id = headers.get('x-request-id')
  if (!id) return
  ids.add(id)
  const [oldest] = ids
  if (ids.size > remembered && oldest) ids.delete(oldest)
}

/** Whether all of these were this page's, which has read anew by itself what they changed. */
export const areOwnWrites = (requests: readonly string[] | undefined): boolean =>
  requests?.every((id) => ids.has(id)) ?? false
