export interface MotionTransition {
  /** In seconds. */
  duration?: number
  delay?: number
  repeat?: number
  ease?: [number, number, number, number]
}

export const motionPresets = {
  standard: { duration: 0.2, ease: [0.2, 0, 0, 1] },
  reveal: { duration: 0.6, ease: [0.16, 1, 0.3, 1] },
} satisfies Record<string, MotionTransition>

export const withReducedMotion = <T extends MotionTransition>(reduce: boolean, transition: T): T =>
  reduce ? { ...transition, duration: 0, delay: 0, repeat: 0 } : transition
