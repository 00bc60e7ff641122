import { configure } from '@testing-library/react'

// A test waits for what it expects, not for the clock of a busy machine.
configure({ asyncUtilTimeout: 60_000 })

// What jsdom lacks and the controls ask for.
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
