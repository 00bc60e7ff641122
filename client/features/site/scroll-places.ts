/** How far people had scrolled where they followed a link, by the page's step in the window's history. */
const places = new Map<number, number>()

const step = (): number => history.state?.idx ?? 0

export function rememberPlace(): void {
  places.set(step(), scrollY)
  // Whatever once stood there is replaced by the page that the link opens.
  places.delete(step() + 1)
}

/** Where somebody who comes back had left off. The browser can't know: the page isn't there yet when it looks. */
export function rememberedPlace(): number | undefined {
  const place = places.get(step())
  places.delete(step())
  return place
}
