/*
 * Turns an endpoint's description into a typed request and a typed answer. The types derive from
 * the endpoint which of `params`, `query` and `body` a caller must give; `call` then builds the
 * address, sends through `apiFetch` and parses JSON. JSON reads are also handed to `noteRead`, as
 * a function that can ask again later.
 */
import type { z } from 'zod'
import { awaitedNow } from '#client/ui/when-idle.ts'
import {
  type AnswerOf,
  type Endpoint,
  needsNoWorkspace,
  type Params,
  type RawResponse,
  type Route,
  type upload,
} from '#domain/endpoint.ts'
import { type ApiOptions, apiFetch } from './api-fetch.ts'
import { noteRead } from './early-reads.ts'

/**
 * Makes the field optional when its value may be `undefined` or an empty object. A query of
 * optional fields can be left out, but a body of `{ name: string }` can't.
 */
type Given<Name extends string, Value> = undefined extends Value
  ? { [N in Name]?: Value }
  : object extends Value
    ? { [N in Name]?: Value }
    : { [N in Name]: Value }

/**
 * Without parameters in the route this is plain `object`, which adds no demand to the input.
 */
type PathParams<R extends Route> = keyof Params<R> extends never ? object : { params: Params<R> }
/** A coerced field takes anything at run time; here it is asked for as what it becomes. */
type Typed<In, Out> = { [Name in keyof In]: unknown extends In[Name] ? Out[Name & keyof Out] : In[Name] }

/**
 * An endpoint without a query gives `undefined` here, which `Given` turns into an optional field.
 */
type QueryOf<E> = E extends { query: infer Q | undefined }
  ? Q extends z.ZodObject
    ? Typed<z.input<Q>, z.output<Q>>
    : Q extends z.ZodType
      ? z.input<Q>
      : undefined
  : undefined
type BodyOf<E> = E extends { body: infer B | undefined }
  ? B extends typeof upload
    ? FormData
    : B extends z.ZodType
      ? z.input<B>
      : undefined
  : undefined

/**
 * Method, body and whether a company is needed are missing here, because `call` takes them from
 * the endpoint or the input.
 */
type Options = Pick<ApiOptions, 'signal' | 'headers' | 'retry' | 'timeoutMs' | 'onProgress'>

export type CallInput<E extends Endpoint> = PathParams<E['route']> &
  Given<'query', QueryOf<E>> &
  Given<'body', BodyOf<E>> &
  Options

/** Files and streams come as the unread `Response`. */
export type CallAnswer<E extends Endpoint> = AnswerOf<E> extends RawResponse ? Response : AnswerOf<E>

/**
 * The loose view that the body of `call` works with; the exact types guard only its callers.
 */
interface PlainInput extends Options {
  params?: Record<string, string>
  query?: Record<string, unknown>
  body?: unknown
}

/** Asks the service what an endpoint offers, typed by it. */
export async function call<E extends Endpoint>(
  endpoint: E,
  ...[input]: object extends CallInput<E> ? [input?: CallInput<E>] : [input: CallInput<E>]
): Promise<CallAnswer<E>> {
  const { params = {}, query = {}, body, ...options }: PlainInput = input ?? {}
  const path = address(endpoint.path, params, query)
  const isWorkspaceOptional = needsNoWorkspace(endpoint.access)
  const { method } = endpoint
  const ask = async () => {
    const response = await apiFetch(path, {
      ...options,
      method,
      body: body === undefined || body instanceof FormData ? body : JSON.stringify(body),
      isWorkspaceOptional,
    })
    if (endpoint.reply.kind !== 'json') return response as CallAnswer<E>
    // An empty body becomes `undefined`, where `JSON.parse('')` would throw.
    const text = await response.text()
    return (text ? JSON.parse(text) : undefined) as CallAnswer<E>
  }
  if (method === 'GET' && endpoint.reply.kind === 'json') {
    // An answer that nobody reads to its end would hold its connection.
    noteRead(path, async () => (await apiFetch(path, { isWorkspaceOptional, retry: false })).text())
  }
  return awaitedNow(ask())
}

function address(path: string, params: Record<string, string>, query: Record<string, unknown>): string {
  // An id `a/b` becomes `a%2Fb` and stays one segment. A missing parameter leaves its place empty.
  const filled = path.replace(/:(\w+)/g, (_, name: string) => encodeURIComponent(params[name] ?? ''))
  const search = new URLSearchParams()
  for (const [name, value] of Object.entries(query)) {
    // Lists repeat the name: `['x', 'y']` under `kinds` gives `kinds=x&kinds=y`, and an empty list
    // gives nothing.
    for (const item of Array.isArray(value) ? value : [value]) {
      // Leaves out only `undefined` and `null`; `0`, `false` and an empty text are sent.
      if (item !== undefined && item !== null) search.append(name, String(item))
    }
  }
  return search.size > 0 ? `${filled}?${search}` : filled
}
