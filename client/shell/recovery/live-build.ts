/** Asks the site which build it serves now. Fails when the site is out of reach. */
export async function fetchLiveBuild(): Promise<string | undefined> {
  const answer = await fetch(`/version.json?_=${Date.now()}`, { cache: 'no-store', credentials: 'same-origin' })
  if (!answer.ok) throw new Error(`/version.json answered ${answer.status}`)
  const { build } = (await answer.json()) as { build?: unknown }
  return typeof build === 'string' && build ? build : undefined
}

/** Without the site a reload would only replace a working page by the browser's error. */
export const isSiteWithinReach = () =>
  fetchLiveBuild().then(
    () => true,
    () => false,
  )
