const atOnce = 4

/** A long contract means many questions; a few at a time leave the model to others as well. */
export async function askForEach<Asked, Answer>(
  all: readonly Asked[],
  ask: (asked: Asked) => Promise<Answer>,
): Promise<Answer[]> {
  const answers: Answer[] = []
  for (let start = 0; start < all.length; start += atOnce) {
    answers.push(...(await Promise.all(all.slice(start, start + atOnce).map(ask))))
  }
  return answers
}
