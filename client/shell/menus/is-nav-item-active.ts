/** Whether a menu entry leads to what is on the screen. An entry with a query wants exactly its page and its query. */
export function isNavItemActive(url: string, pathname: string, search = ''): boolean {
  const [path = '', query] = (url.split('#', 1)[0] ?? '').split('?')
  if (pathname === '') return false
  if (query === undefined) return pathname === path || pathname.startsWith(`${path}/`)
  const present = new URLSearchParams(search)
  return (
    pathname === path && [...new URLSearchParams(query)].every(([key, value]) => present.getAll(key).includes(value))
  )
}
