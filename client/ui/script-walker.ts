interface Conversion {
  original: string
  converted: string
}

/**
 * Typed text is data, and so is everything in an editor; scripts and styles are no text at all. The pages of regional
 * sites come in the characters that their reader has chosen there.
 */
const excluded = 'script, style, textarea, [contenteditable]:not([contenteditable="false"]), [data-region-locale]'
const attributes = ['placeholder', 'aria-label', 'alt', 'title']
const han = /[\u3400-\u9fff]/

const texts = new WeakMap<Node, Conversion>()
const attributeTexts = new WeakMap<Element, Map<string, Conversion>>()
const optionsWithOurValue = new WeakSet<Element>()

/** What a text on the screen said before its characters were converted. */
export function originalText(node: Node): string {
  const known = texts.get(node)
  const present = node.nodeValue ?? ''
  return known?.converted === present ? known.original : present
}

/** Converted attributes of an element; an unnamed button's caption is one, a named one would be sent with its form. */
function convertible(element: Element): string[] {
  const isCaption = element.matches('input:is([type="button"], [type="submit"], [type="reset"]):not([name])')
  const isSummary = element.matches('meta:is([name="description"], [name="keywords"])')
  return [...attributes, ...(isCaption ? ['value'] : []), ...(isSummary ? ['content'] : [])]
}

/** Visits a node and all below it, leaving out what is excluded. */
function visit(root: Node, onText: (node: Node) => void, onElement: (element: Element) => void): void {
  const start = root instanceof Element ? root : root.parentElement
  if (!root.isConnected || start?.closest(excluded)) {
    // A text field's own placeholder is still ours to convert.
    if (root instanceof Element && root.matches('textarea')) onElement(root)
    return
  }
  const walker = document.createTreeWalker(root, NodeFilter.SHOW_ELEMENT | NodeFilter.SHOW_TEXT, (node) => {
    if (!(node instanceof Element) || !node.matches(excluded)) return NodeFilter.FILTER_ACCEPT
    if (node.matches('textarea')) onElement(node)
    return NodeFilter.FILTER_REJECT
  })
  for (let node: Node | null = root; node; node = walker.nextNode()) {
    if (node instanceof Element) onElement(node)
    else onText(node)
  }
}

/** Without a value of its own, an option's text is what a form sends. */
function fixOptionValue(option: Element | null): void {
  if (option?.localName !== 'option' || (option.hasAttribute('value') && !optionsWithOurValue.has(option))) return
  optionsWithOurValue.add(option)
  const text = [...option.childNodes].map(originalText).join('')
  option.setAttribute('value', text.replace(/\s+/g, ' ').trim())
}

/**
 * Rewrites texts in place below a node. What a screen has changed since counts as a new original, so a later
 * conversion never brings an old amount back.
 */
function convertTexts(root: Node, convert: (text: string) => string): void {
  visit(
    root,
    (node) => {
      const present = node.nodeValue ?? ''
      if (texts.get(node)?.converted === present) return
      fixOptionValue(node.parentElement)
      if (!han.test(present)) return
      const converted = convert(present)
      texts.set(node, { original: present, converted })
      if (converted !== present) node.nodeValue = converted
    },
    (element) => {
      for (const name of convertible(element)) {
        const present = element.getAttribute(name)
        const known = attributeTexts.get(element)
        if (!present || !han.test(present) || known?.get(name)?.converted === present) continue
        const converted = convert(present)
        attributeTexts.set(element, (known ?? new Map()).set(name, { original: present, converted }))
        if (converted !== present) element.setAttribute(name, converted)
      }
    },
  )
}

/** Puts the originals back wherever the screen hasn't changed the text since. */
function restoreTexts(root: Node): void {
  visit(
    root,
    (node) => {
      const original = originalText(node)
      if (original !== node.nodeValue) node.nodeValue = original
      texts.delete(node)
    },
    (element) => {
      for (const [name, { original, converted }] of attributeTexts.get(element) ?? []) {
        if (element.getAttribute(name) === converted) element.setAttribute(name, original)
      }
      attributeTexts.delete(element)
      if (optionsWithOurValue.delete(element)) element.removeAttribute('value')
    },
  )
}

const QUIET_MS = 300
const LONGEST_WAIT_MS = 1000

/**
 * Keeps the whole document converted until the returned function is called, which restores it. New and changed texts
 * follow shortly after the page has become quiet, and within a second while it hasn't.
 */
export function keepConverted(convert: (text: string) => string): () => void {
  const waiting = new Set<Node>()
  let timer: ReturnType<typeof setTimeout> | undefined
  let waitingSince = 0

  const collect = (records: MutationRecord[]) => {
    for (const { type, target, addedNodes } of records) {
      if (type === 'childList') for (const node of addedNodes) waiting.add(node)
      else waiting.add(target)
    }
  }
  const observer = new MutationObserver((records) => {
    if (waiting.size === 0) waitingSince = Date.now()
    collect(records)
    if (waiting.size === 0) return
    clearTimeout(timer)
    timer = setTimeout(convertWaiting, Math.min(QUIET_MS, Math.max(0, waitingSince + LONGEST_WAIT_MS - Date.now())))
  })
  const convertWaiting = () => {
    collect(observer.takeRecords())
    for (const node of waiting) convertTexts(node, convert)
    waiting.clear()
    // Our own rewrites are no news.
    observer.takeRecords()
  }

  waiting.add(document.documentElement)
  convertWaiting()
  observer.observe(document.documentElement, {
    childList: true,
    characterData: true,
    subtree: true,
    attributes: true,
    attributeFilter: [...attributes, 'value', 'content'],
  })
  return () => {
    observer.disconnect()
    clearTimeout(timer)
    restoreTexts(document.documentElement)
  }
}
