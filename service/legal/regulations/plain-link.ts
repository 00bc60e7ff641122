/** What newsletters, chats and counters add to an address to learn where a reader comes from. */
const tracking = /^(?:utm_.*|share_.*|hm(?:sr|pl|cu|kw|ci)|[a-z]*clid|spm|from|scene|isappinstalled)$/i

export function withoutTracking(link: string): URL {
  const url = new URL(link)
  for (const name of [...url.searchParams.keys()]) if (tracking.test(name)) url.searchParams.delete(name)
  return url
}

/** The same page under each way of writing its address. */
export function plainLink(link: string): string {
  const { host, pathname, search } = withoutTracking(link)
  return host.replace(/^www\./, '') + (pathname.replace(/\/+$/, '') || '/') + search
}
