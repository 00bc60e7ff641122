import { originalText } from '#client/ui/script-walker.ts'
import { longestPageText, type PageControl, type PageSnapshot } from '#domain/agent/page/page-context.ts'

const longestText = 8000
const mostControls = 40
/** Nothing that was typed is read, nor what no person sees. */
const unread = 'script, style, noscript, template, input, textarea, select, [contenteditable="true"]'

const plain = (text: string | null | undefined): string => (text ?? '').replace(/\s+/g, ' ').trim()

/** `known` spares asking an element again for each text below it. */
export function isElementVisible(element: Element | null, known = new Map<Element, boolean>()): boolean {
  if (!element) return true
  const isVisible = known.get(element) ?? (isShownItself(element) && isElementVisible(element.parentElement, known))
  known.set(element, isVisible)
  return isVisible
}

function isShownItself(element: Element): boolean {
  if (element.hasAttribute('hidden') || element.getAttribute('aria-hidden') === 'true') return false
  if (element.classList.contains('hidden') || element.classList.contains('sr-only')) return false
  const { display, visibility } = getComputedStyle(element)
  return display !== 'none' && visibility !== 'hidden'
}

/** What the page in front shows at this moment. */
export function capturePageSnapshot({ tabId, pathname }: { tabId?: string; pathname?: string }): PageSnapshot {
  const known = new Map<Element, boolean>()
  const surface = [...document.querySelectorAll<HTMLElement>('[data-agent-page-surface=active]')].find(
    (element) =>
      isElementVisible(element, known) &&
      (!tabId || element.dataset.tabId === tabId) &&
      (!pathname || element.dataset.agentPathname === pathname),
  )
  const capturedAt = new Date().toISOString()
  if (!surface) return { text: '', controls: [], capturedAt }
  const { tabId: shownTab, agentPathname: shownPath } = surface.dataset
  return {
    text: textOf(surface, known),
    controls: controlsOf(surface, known),
    capturedAt,
    ...(shownTab && { tabId: shownTab }),
    ...(shownPath && { pathname: shownPath }),
  }
}

function textOf(surface: Element, known: Map<Element, boolean>): string {
  const walker = document.createTreeWalker(surface, NodeFilter.SHOW_TEXT)
  let text = ''
  while (text.length < longestText && walker.nextNode()) {
    const node = walker.currentNode as Text
    const piece = plain(originalText(node))
    if (!piece || node.parentElement?.closest(unread) || !isElementVisible(node.parentElement, known)) continue
    text += text ? ` ${piece}` : piece
  }
  return text.slice(0, longestText)
}

function controlsOf(surface: Element, known: Map<Element, boolean>): PageControl[] {
  const controls: PageControl[] = []
  for (const element of surface.querySelectorAll('button, input, select, textarea, a, [role=button]')) {
    if (controls.length === mostControls) break
    const type = element.getAttribute('type')
    if (type === 'password' || !isElementVisible(element, known)) continue
    // The text of a field is what was typed into it.
    const text = element.matches('textarea') ? '' : element.textContent
    const names = [element.getAttribute('aria-label'), element.getAttribute('placeholder'), text]
    const label = names.map(plain).find(Boolean)?.slice(0, longestPageText)
    if (!label) continue
    const role = element.getAttribute('role') ?? (element.matches('a') ? 'link' : element.tagName.toLowerCase())
    controls.push({ role, label, ...(type && { type }) })
  }
  return controls
}
