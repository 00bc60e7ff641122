interface SpringOptions {
  stiffness: number
  damping: number
  mass?: number
  /** From its aim, at which it comes to rest. */
  restDelta?: number
}

export interface Spring {
  aimAt: (target: number) => void
  stop: () => void
}

/** Small enough for the stiffest spring here to stay calm. */
const step = 1 / 240

/** Follows its aim as a weight on a spring does, and draws each position itself: React has no part in it. */
export function spring(draw: (position: number) => void, options: SpringOptions, start = 0): Spring {
  const { stiffness, damping, mass = 1, restDelta = 0.01 } = options
  let [position, speed, aim, frame, before] = [start, 0, start, 0, 0]
  const move = (now: number) => {
    // After a pause, such as behind another window, it goes on from where it was.
    const steps = Math.round(Math.min((now - before) / 1000, 0.05) / step)
    before = now
    for (let count = 0; count < steps; count += 1) {
      speed += ((stiffness * (aim - position) - damping * speed) / mass) * step
      position += speed * step
    }
    const isAtRest = Math.abs(aim - position) < restDelta && Math.abs(speed) < restDelta * 10
    if (isAtRest) [position, speed, frame] = [aim, 0, 0]
    else frame = requestAnimationFrame(move)
    draw(position)
  }
  return {
    aimAt: (target) => {
      aim = target
      if (frame) return
      before = performance.now()
      frame = requestAnimationFrame(move)
    },
    stop: () => cancelAnimationFrame(frame),
  }
}
