import { afterAll, vi } from 'vitest'

// What jsdom lacks and the client asks for.
class Observer {
  observe() {}
  unobserve() {}
  disconnect() {}
}
Object.assign(globalThis, { ResizeObserver: Observer, IntersectionObserver: Observer })
Object.assign(window, { matchMedia: () => ({ matches: false, addEventListener() {}, removeEventListener() {} }) })
Object.assign(Element.prototype, {
  scrollIntoView() {},
  hasPointerCapture: () => false,
  releasePointerCapture() {},
})
Blob.prototype.arrayBuffer = function () {
  return new Promise((done) => {
    const reader = new FileReader()
    reader.onload = () => done(reader.result as ArrayBuffer)
    reader.readAsArrayBuffer(this)
  })
}

// The files that a process runs share its packages and its browser: each begins with modules of its own, and leaves the
// browser as it was, except for what packages remember in it.
vi.resetModules()
const { setTimeout } = globalThis
const timers: ReturnType<typeof setTimeout>[] = []
const remembered = (...call: Parameters<typeof setTimeout>) => {
  const timer = setTimeout(...call)
  timers.push(timer)
  return timer
}
globalThis.setTimeout = Object.assign(remembered, setTimeout)
const places = [globalThis, navigator, document].map((place) => ({ place, names: Object.getOwnPropertyNames(place) }))
afterAll(async () => {
  vi.useRealTimers()
  // What a page was still loading would otherwise come to the next file with the settings of this one.
  await vi.dynamicImportSettled()
  vi.unstubAllGlobals()
  vi.unstubAllEnvs()
  // What a message or a menu still had in mind would find no browser behind the last file.
  timers.forEach(clearTimeout)
  globalThis.setTimeout = setTimeout
  for (const { place, names } of places) {
    const added = Object.getOwnPropertyNames(place).filter((name) => !names.includes(name) && !name.startsWith('_'))
    for (const name of added) Reflect.deleteProperty(place, name)
  }
  document.body.replaceChildren()
  localStorage.clear()
  sessionStorage.clear()
  history.replaceState(null, '', '/')
})
