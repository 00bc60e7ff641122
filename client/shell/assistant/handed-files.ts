let waiting: readonly File[] = []

/** For the next question on the assistant's own page, which may not have been loaded yet. */
export const handToAssistant = (files: readonly File[]): void => {
  waiting = [...waiting, ...files]
}

export function takeHandedFiles(): readonly File[] {
  const taken = waiting
  waiting = []
  return taken
}
