import type { Db } from './database/database.ts'

type Answer<Details> = (db: Db, details: Details) => Promise<unknown>

/** Something that happens in one area and that others want to know of, without the first knowing them. */
export interface Happening<Details> {
  readonly answers: Answer<Details>[]
}

export const happening = <Details extends object>(): Happening<Details> => ({ answers: [] })

/** Called once, where the answering area's module is loaded. */
export const whenever = <Details>({ answers }: Happening<Details>, answer: Answer<Details>): void => {
  answers.push(answer)
}

/** The answers belong to the caller's transaction: when one of them refuses, nothing has happened. */
export async function announce<Details>(db: Db, { answers }: Happening<Details>, details: Details): Promise<void> {
  for (const answer of answers) await answer(db, details)
}
