/** What newsletters, chats and counters add to an address to learn where a reader comes from. */
const tracking = /^(?:utm_.*|share_.*|hm(?:sr|pl|cu|kw|ci)|[a-z]*clid|spm|from|scene|isappinstalled)$/i

/** The same page under each way of writing its address. */
export function plainLink(link: string): string {
  const { host, pathname, searchParams } = new URL(link)
  for (const name of [...searchParams.keys()]) if (tracking.test(name)) searchParams.delete(name)
  const search = searchParams.size > 0 ? `?${searchParams}` : ''
  return host.replace(/^www\./, '') + (pathname.replace(/\/+$/, '') || '/') + search
}
