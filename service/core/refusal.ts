import type { RefusalBody } from '#domain/endpoint.ts'
import type { Db } from './database/database.ts'
import { isId } from './ids.ts'

type RefusalStatus = 400 | 401 | 403 | 404 | 409 | 410 | 413 | 422 | 429 | 500 | 503

/** How work says no: thrown anywhere inside a request, it undoes the transaction and becomes the answer. */
export class Refusal extends Error {
  /** What stays of the try though its transaction is undone, such as its count. */
  lasting?: (db: Db) => Promise<void>

  constructor(
    readonly status: RefusalStatus,
    readonly body: RefusalBody & Record<string, unknown>,
  ) {
    super(body.message)
    this.name = 'Refusal'
  }
}

/** `message` is in Chinese, at most 200 characters, and says what to do. */
export const refuse = (
  status: RefusalStatus,
  code: string,
  message: string,
  more: Partial<RefusalBody> & Record<string, unknown> = {},
): Refusal => new Refusal(status, { code, message, ...more })

/** Somebody was faster, or the screen is out of date: what the caller goes by no longer stands. */
export const changedMeanwhile = (message: string, more: Record<string, unknown> = {}): Refusal =>
  refuse(409, 'CHANGED_MEANWHILE', message, more)

export const tooManyRows = (most: number): Refusal =>
  refuse(413, 'TOO_MANY_ROWS', `数据超过 ${most} 条，无法一次显示，请缩小查询范围`)

export const notFound = (what: string): Refusal => refuse(404, 'NOT_FOUND', `${what}不存在或已被删除，请刷新后重试`)

/** An id out of an address, as records have it; one that can't be any record's is answered like one that is gone. */
export function existingId(id: string, what: string): string {
  if (!isId(id)) throw notFound(what)
  return id.toLowerCase()
}
