import type { Context } from 'hono'
import type { z } from 'zod'
import type { ConsoleAccess, Operator } from '#domain/admin/codes.ts'
import type { Access, Endpoint, Endpoints, Params, RawResponse, Route, upload } from '#domain/endpoint.ts'
import type { Member, SignedIn } from '../access/access.ts'
import type { Act } from '../audit/audit.ts'
import type { Db } from '../database/database.ts'
import type { Origin, Service } from '../service.ts'
import { type AnyHandler, answerRequest } from './request.ts'

/** What the app notes on each request. */
export interface Noted {
  Variables: { requestId: string }
}
export type Http = Context<Noted>

type Output<Schema> = Schema extends z.ZodType ? z.output<Schema> : Schema extends typeof upload ? FormData : undefined

type Caller<Allowed extends Access> = Allowed extends 'anyone'
  ? object
  : Allowed extends 'signed-in'
    ? { user: SignedIn }
    : Allowed extends ConsoleAccess
      ? { user: SignedIn; operator: Operator }
      : { user: SignedIn; member: Member }

type Input<R extends Route, Query, Body> = {
  params: Params<R>
  query: Output<Query>
  body: Output<Body>
  now: Date
  origin: Origin
  service: Service
  http: Http
}

/** Inside the request's one transaction. */
type Inside = {
  db: Db
  /** Names in the audit log what only a request does, such as a look or an export. Writes call `logAct` where they write. */
  record: (act: Act) => void
}
export type Transact = <T>(work: (db: Db) => Promise<T>) => Promise<T>
/** For work that must not hold a transaction open, such as hashing a password: it opens short ones itself. */
type Apart = { transact: Transact }

export type Answering<Given, Answer> = (given: Given) => Answer | Promise<Answer>
export interface ApartHandler<Given, Answer> {
  apart: Answering<Given, Answer>
}

export const apart = <Given, Answer>(work: Answering<Given, Answer>): ApartHandler<Given, Answer> => ({ apart: work })

type Sent<Answer> = Answer extends RawResponse ? Response : Answer

type HandlerOf<E> =
  E extends Endpoint<infer R, infer Query, infer Body, infer Answer, infer Allowed>
    ?
        | Answering<Input<R, Query, Body> & Caller<Allowed> & Inside, Sent<Answer>>
        | ApartHandler<Input<R, Query, Body> & Caller<Allowed> & Apart, Sent<Answer>>
    : never

/** What the handler of an endpoint is given, for functions of their own: `CallOf<typeof accountsApi.create>`. */
export type CallOf<E> =
  E extends Endpoint<infer R, infer Query, infer Body, unknown, infer Allowed>
    ? Input<R, Query, Body> & Caller<Allowed> & Inside
    : never

export interface Served {
  endpoint: Endpoint
  answer: (service: Service, http: Http) => Promise<Response>
}

/** Binds each endpoint to its handler; all of them take the same road. */
export const serve = <C extends Endpoints>(
  endpoints: C,
  handlers: { [Name in keyof C]: HandlerOf<C[Name]> },
): Served[] =>
  Object.entries(endpoints).map(([name, endpoint]) => ({
    endpoint,
    answer: (service, http) => answerRequest(service, http, endpoint, handlers[name] as unknown as AnyHandler),
  }))
