import type { Db } from './database/database.ts'

type Answer<Details> = (db: Db, details: Details) => Promise<unknown>

/** Something that happens in one area and that others want to know of, without the first knowing them. */
export interface Happening<Details> {
  answers: readonly Answer<Details>[]
}

export type AnswerTo<Heard> = Heard extends Happening<infer Details> ? Answer<Details> : never

export const happening = <Details extends object>(): Happening<Details> => ({ answers: [] })

/** Names all who take part, in their order: "service/happenings.ts" does so for each happening once. */
export const whenever = <Details>(heard: Happening<Details>, ...answers: Answer<Details>[]): void => {
  heard.answers = answers
}

/** The answers belong to the caller's transaction: when one of them refuses, nothing has happened. */
export async function announce<Details>(db: Db, { answers }: Happening<Details>, details: Details): Promise<void> {
  for (const answer of answers) await answer(db, details)
}
