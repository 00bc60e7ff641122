import { recordOf } from '#domain/records.ts'
import { isSame } from '#domain/seen.ts'
import { changedMeanwhile } from './refusal.ts'

/** For forms that go on from the newest, with what was typed in them. */
export const overtaken = (what: string, more?: Record<string, unknown>) =>
  changedMeanwhile(`${what}刚被其他人修改，请核对最新内容后再保存`, more)

/**
 * Nobody writes over what they haven't seen: whatever a write changes in a record must have stood there when its writer
 * read it.
 */
export function checkSeen(what: string, seen: object | undefined, before: object, after: object): void {
  if (!seen) return
  const [was, will, read] = [recordOf(before), recordOf(after), recordOf(seen)]
  const isUnseen = (name: string) => !isSame(was[name], will[name]) && !isSame(was[name], read[name])
  if (Object.keys({ ...was, ...will }).some(isUnseen)) throw overtaken(what)
}
