export { createDesktopPortalTransport, type PortalTransport } from './transport.ts'
export { VisualPortalRuntime } from './visual-runtime.ts'
export { dispatchVisualInstruction, type VisualStepOutcome } from './visual-step.ts'
