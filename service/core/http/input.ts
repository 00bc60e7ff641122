import type { Context } from 'hono'
import type { z } from 'zod'
import { type Endpoint, upload } from '#domain/endpoint.ts'
import { LARGEST_FILE } from '#domain/files.ts'
import { isRecord } from '#domain/records.ts'
import { storable } from '#domain/text.ts'
import { readUploadLimit } from '../access/system-settings.ts'
import type { Whose } from '../fair-turns.ts'
import { refuse } from '../refusal.ts'
import type { Service } from '../service.ts'
import { type ReceivedForm, receiveForm } from './receive-form.ts'
import { isSimpleJson } from './simple-json.ts'

interface Body {
  text: string
  json: unknown
  checked: (whose: Whose) => unknown
  /** Once the request has been answered. */
  discard?: () => Promise<void>
}

export async function readBody(http: Context, endpoint: Endpoint, service: Service): Promise<Body> {
  const { body } = endpoint
  if (body === undefined) return { text: '', json: undefined, checked: () => undefined }
  if (body === upload) return uploadIn(http, endpoint, service)
  const text = await http.req.text()
  // Local tools exchange their codes by the standard, which wants a form.
  const isForm = http.req.header('content-type')?.startsWith('application/x-www-form-urlencoded')
  const json = isForm ? Object.fromEntries(new URLSearchParams(text)) : parse(text)
  return { text, json, checked: () => check(body, json) }
}

/** Received only when the caller has been let in. */
function uploadIn(http: Context, { hasSetLimit }: Endpoint, { settings, database }: Service): Body {
  let received: ReceivedForm | undefined
  return {
    text: '',
    json: undefined,
    checked: async (whose) => {
      const limit = hasSetLimit ? await database.transact({}, readUploadLimit) : LARGEST_FILE
      received = await receiveForm(http.req.raw, { settings, whose, limit })
      return received.form
    },
    discard: async () => received?.discard(),
  }
}

export function readQuery(http: Context, { query }: Endpoint): unknown {
  if (!query) return undefined
  const parameters = Object.entries(http.req.query()).map(([name, text]) => [name, storable(text)])
  return check(query, Object.fromEntries(parameters))
}

/** Passes no schema, not even one for which the body may be missing. */
const unreadable = Symbol('unreadable')

/** Texts may have been cut in the middle of an emoji on their way, or hold zero bytes from another program. */
function allStorable(value: unknown): unknown {
  if (typeof value === 'string') return storable(value)
  if (Array.isArray(value)) return value.map(allStorable)
  if (isRecord(value)) for (const name in value) value[name] = allStorable(value[name])
  return value
}
const maybeUnstorable = /\\u(d|0000)/i

function parse(text: string): unknown {
  try {
    if (text === '') return undefined
    if (!isSimpleJson(text)) return unreadable
    const json = JSON.parse(text)
    return maybeUnstorable.test(text) ? allStorable(json) : json
  } catch {
    return unreadable
  }
}

const chinese = /[一-鿿]/

/** Names the first field that is wrong in the message and all of them in `issues`. */
export function check<Value>(schema: z.ZodType<Value>, value: unknown): Value {
  const result = schema.safeParse(value)
  if (result.success) return result.data
  const issues = result.error.issues.map(({ path, message }) => ({
    path: path.join('.'),
    message: chinese.test(message) ? message : `请检查填写内容${path.length > 0 ? `（${path.join('.')}）` : ''}`,
  }))
  throw refuse(422, 'VALIDATION_ERROR', (issues[0]?.message ?? '请检查填写内容').slice(0, 200), { issues })
}
