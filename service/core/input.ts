import type { Context } from 'hono'
import type { z } from 'zod'
import { type Endpoint, upload } from '#domain/contract.ts'
import { type ReceivedForm, receiveForm } from './receive-form.ts'
import { refuse } from './refusal.ts'
import type { Settings } from './settings.ts'

interface Body {
  text: string
  json: unknown
  checked: () => unknown
  /** Once the request has been answered. */
  discard?: () => Promise<void>
}

export async function readBody(http: Context, endpoint: Endpoint, settings: Settings): Promise<Body> {
  const { body } = endpoint
  if (body === undefined) return { text: '', json: undefined, checked: () => undefined }
  if (body === upload) return uploadIn(http, settings)
  const text = await http.req.text()
  // Local tools exchange their codes by the standard, which wants a form.
  const isForm = http.req.header('content-type')?.startsWith('application/x-www-form-urlencoded')
  const json = isForm ? Object.fromEntries(new URLSearchParams(text)) : parse(text)
  return { text, json, checked: () => check(body, json) }
}

/** Received only when the caller has been let in. */
function uploadIn(http: Context, settings: Settings): Body {
  let received: ReceivedForm | undefined
  return {
    text: '',
    json: undefined,
    checked: async () => {
      received = await receiveForm(http.req.raw, settings)
      return received.form
    },
    discard: async () => received?.discard(),
  }
}

export const readQuery = (http: Context, { query }: Endpoint): unknown => query && check(query, http.req.query())

/** Passes no schema, not even one for which the body may be missing. */
const unreadable = Symbol('unreadable')

/** Texts that were cut in the middle of an emoji on their way; the database takes no half of one. */
const whole = (_: string, value: unknown): unknown => (typeof value === 'string' ? value.toWellFormed() : value)

function parse(text: string): unknown {
  try {
    return text === '' ? undefined : JSON.parse(text, /\\ud/i.test(text) ? whole : undefined)
  } catch {
    return unreadable
  }
}

const chinese = /[一-鿿]/

/** Names the first field that is wrong in the message and all of them in `issues`. */
function check(schema: z.ZodType, value: unknown): unknown {
  const result = schema.safeParse(value)
  if (result.success) return result.data
  const issues = result.error.issues.map(({ path, message }) => ({
    path: path.join('.'),
    message: chinese.test(message) ? message : `请检查填写内容${path.length > 0 ? `（${path.join('.')}）` : ''}`,
  }))
  throw refuse(422, 'VALIDATION_ERROR', (issues[0]?.message ?? '请检查填写内容').slice(0, 200), { issues })
}
