/** The same page under each way of writing its address. */
export function plainLink(link: string): string {
  const { host, pathname, search } = new URL(link)
  return host.replace(/^www\./, '') + (pathname.replace(/\/+$/, '') || '/') + search
}
