import type { z } from 'zod'
import { type ConsoleAccess, isConsoleCode } from './admin/codes.ts'
import type { AuditAction, AuditEntityType } from './audit/labels.ts'
import type { PermissionCode } from './permissions.ts'

export type Method = 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE'
export type Route = `${Method} /${string}`

/**
 * Who may call: a permission code is held in the workspace that the request names; of several codes, one is enough.
 * Operators of the platform hold codes of their own, whatever they are in a company.
 */
export type Access = 'anyone' | 'signed-in' | 'member' | ConsoleAccess | PermissionCode | readonly PermissionCode[]

type NamesIn<Path extends string> = Path extends `${infer Segment}/${infer Rest}`
  ? NamesIn<Segment> | NamesIn<Rest>
  : Path extends `:${infer Name}`
    ? Name
    : never

export type Params<R extends Route> = { [Name in NamesIn<R>]: string }

declare const payload: unique symbol
/** Carries the type of an answer; there is nothing in it at run time. */
export interface Reply<T> {
  readonly kind: 'json' | 'file' | 'stream'
  readonly [payload]?: T
}

export const reply = <T>(): Reply<T> => ({ kind: 'json' })
/** Stands for a web `Response` that the handler makes itself; the client gets it unread. */
export interface RawResponse {
  readonly raw: true
}
/** A download, an image, a page. */
export const file = (): Reply<RawResponse> => ({ kind: 'file' })
/** Like a file, but sent piece by piece while the work goes on. */
export const stream = (): Reply<RawResponse> => ({ kind: 'stream' })

/** The body of an upload: multipart form data, checked by its handler. */
export const upload = 'upload'

export const isForConsole = (access: Access): access is ConsoleAccess =>
  access === 'operator' || access === 'super' || [access].flat().every(isConsoleCode)

export const needsNoWorkspace = (access: Access): access is 'anyone' | 'signed-in' | ConsoleAccess =>
  access === 'anyone' || access === 'signed-in' || isForConsole(access)

type NamedAct = readonly [action: AuditAction, entityType: AuditEntityType]
/** A write leaves a row in the audit log, unless it is of no interest to anybody later. */
type Traced<R extends Route> = R extends `GET ${string}` ? { act?: never } : { act: NamedAct } | { isLogged: false }

export interface Endpoint<
  R extends Route = Route,
  Query extends z.ZodType = z.ZodType,
  Body extends z.ZodType | typeof upload = z.ZodType | typeof upload,
  Answer = unknown,
  Allowed extends Access = Access,
> {
  readonly route: R
  readonly method: Method
  readonly path: string
  readonly access: Allowed
  readonly query: Query | undefined
  readonly body: Body | undefined
  readonly reply: Reply<Answer>
  /** The client asks by itself, so it doesn't show that somebody is at work. */
  readonly isBackground: boolean
  /** How the audit log names a write, also one that was refused. Without it none is logged. */
  readonly act: NamedAct | undefined
  /** In bytes; an upload has limits of its own. */
  readonly largestBody: number
  /** Operators set how large a file it takes. */
  readonly hasSetLimit: boolean
  /**
   * The most rows that an answer holds in one list. What comes whole refuses beyond that instead of leaving rows out;
   * what grows for ever comes in pages.
   */
  readonly mostRows: number
}

const usualRows = 1000
const kilobyte = 1024
/** Forms with all that people type into them fit in by far. */
export const usualBody = (access: Access): number => (access === 'anyone' ? 8 : 128) * kilobyte
/** For an import, a voucher of a thousand lines or the text of a contract. */
export const longBody = 2048 * kilobyte

export type Endpoints = Readonly<Record<string, Endpoint>>

export function endpoint<
  const R extends Route,
  const Allowed extends Access,
  Answer,
  Query extends z.ZodType = z.ZodUndefined,
  Body extends z.ZodType | typeof upload = z.ZodUndefined,
>(
  route: R,
  access: Allowed,
  passes: {
    query?: Query
    body?: Body
    reply: Reply<Answer>
    isBackground?: boolean
    largestBody?: number
    hasSetLimit?: boolean
    mostRows?: number
  } & Traced<R>,
): Endpoint<R, Query, Body, Answer, Allowed> {
  const [method, path] = route.split(' ') as [Method, string]
  const {
    query,
    body,
    reply,
    isBackground = false,
    largestBody = usualBody(access),
    hasSetLimit = false,
    mostRows = usualRows,
  } = passes
  const act = 'act' in passes ? passes.act : undefined
  return { route, method, path, access, query, body, reply, isBackground, act, largestBody, hasSetLimit, mostRows }
}

export type AnswerOf<E> = E extends Endpoint<Route, z.ZodType, z.ZodType | typeof upload, infer Answer> ? Answer : never

/** One page of a list; `total` counts all rows that match. */
export interface Page<T> {
  rows: T[]
  total: number
  page: number
  page_size: number
}

/** How the service says no. The message is in Chinese and says what to do. */
export interface RefusalBody {
  code: string
  message: string
  reason_code?: string
  solution?: string
}
