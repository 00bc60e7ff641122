const listeners = new Set<() => void>()
let isActive = false

/** Whether the agent is writing an answer at this moment. */
export const isAgentStreamActive = (): boolean => isActive

export function setAgentStreamActive(next: boolean): void {
  isActive = next
  for (const listener of listeners) listener()
}

export function onAgentStreamActivityChange(listener: () => void): () => void {
  listeners.add(listener)
  return () => {
    listeners.delete(listener)
  }
}
