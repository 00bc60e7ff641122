import type { ElementHandle, Frame, JSHandle, Page } from 'playwright-core'

export interface Point {
  x: number
  y: number
}

/** What a click at the point would hit, also inside frames and components. */
export async function elementAt(page: Page, point: Point): Promise<ElementHandle<Element>> {
  let frame: Frame | null = page.mainFrame()
  let place = point
  let found: ElementHandle<Element> | null = null
  while (frame) {
    const hit: JSHandle<Element | null> = await frame.evaluateHandle(({ x, y }) => {
      let element = document.elementFromPoint(x, y)
      while (element?.shadowRoot) {
        const inner = element.shadowRoot.elementFromPoint(x, y)
        if (!inner || inner === element) break
        element = inner
      }
      return element
    }, place)
    found = hit.asElement()
    frame = (await found?.contentFrame()) ?? null
    const box = frame && (await found?.boundingBox())
    // Boxes are told from the corner of the whole page, places inside a frame from its own.
    if (box) place = { x: point.x - box.x, y: point.y - box.y }
  }
  if (!found) throw new Error('该位置没有门户控件，请重新执行当前步骤')
  return found
}

const controls = 'a, button, input, select, textarea, label, summary, [role="button"], [role="link"], [role="menuitem"]'

/** All that the page says of the control: what it shows, and what it is called for those who don't see it. */
export const wordsOf = (element: ElementHandle<Element>): Promise<string> =>
  element.evaluate((hit, wanted) => {
    const control = hit.closest<HTMLInputElement>(wanted) ?? (hit as HTMLInputElement)
    const isButton = ['button', 'submit', 'reset'].includes(control.type)
    const said = [
      control.textContent,
      ...[...(control.labels ?? [])].map((label) => label.textContent),
      ...['aria-label', 'title', 'alt', 'placeholder'].map((name) => control.getAttribute(name)),
      isButton ? control.value : '',
      control.type === 'password' ? '密码' : '',
    ]
    const words = said.map((text) => (text ?? '').replace(/\s+/g, ' ').trim()).filter(Boolean)
    return [...new Set(words)].join(' ')
  }, controls)
