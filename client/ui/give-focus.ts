/** Gives the focus to a place that has none of its own, such as a heading: whoever listens hears it, and goes on from there. */
export function giveFocus(place: HTMLElement | null): void {
  if (!place) return
  if (place.tabIndex < 0 && !place.hasAttribute('tabindex')) {
    place.tabIndex = -1
    // A press on its text shouldn't take the focus there later.
    place.addEventListener('blur', () => place.removeAttribute('tabindex'), { once: true })
  }
  place.focus({ preventScroll: true })
}
