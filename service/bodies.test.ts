/*
 * Checks the size limits of request bodies for the endpoints that take one, uploads aside. The
 * first test works out from an endpoint's schema how long a body may get and compares that with
 * the limit. The second sends bodies that nearly fill the limit to a running service and expects
 * that no halt was recorded.
 */
import { expect, it } from 'vitest'
import { z } from 'zod'
import { type Endpoint, isForConsole, longBody, usualBody } from '#domain/endpoint.ts'
import { newId } from './core/ids.ts'
import { routes } from './routes.ts'
import { readHalts } from './testing/halts.ts'
import { openHouse } from './testing/house.ts'

type Schema = z.core.JSONSchema.BaseSchema
const endpoints = routes.map(({ endpoint }) => endpoint).filter(({ body }) => body !== undefined && body !== 'upload')
/**
 * Inlining matters because the functions below follow no references, and 'any' keeps the
 * conversion from throwing on types that JSON Schema can't express.
 */
const schemaOf = ({ body }: Endpoint): Schema =>
  z.toJSONSchema(body as z.ZodType, { io: 'input', unrepresentable: 'any', reused: 'inline' })
const variantsOf = ({ anyOf, oneOf }: Schema) => (anyOf ?? oneOf) as Schema[] | undefined
const fieldsOf = ({ properties = {} }: Schema) => Object.entries(properties as Record<string, Schema>)

/** In bytes, with a Chinese sign of three wherever one may stand. What has no limit of its own counts as a short text. */
function longest(schema: Schema): number {
  // A nullable field arrives as variants too; the longest one counts.
  const variants = variantsOf(schema)
  if (variants) return Math.max(...variants.map(longest))
  if (schema.type === 'array') return (schema.maxItems ?? 1) * (longest(schema.items as Schema) + 1)
  // A string of at most 50 signs counts 3 * 50 + 2 = 152 with its quotes, one without a limit 41,
  // and a number or boolean 20.
  if (schema.type !== 'object') return schema.type === 'string' ? 3 * (schema.maxLength ?? 13) + 2 : 20
  // The 4 are two quotes, a colon and a comma, the initial 2 the braces. A lone field `name` of 50
  // signs gives 2 + 4 + 4 + 152 = 162.
  const length = fieldsOf(schema).reduce((sum, [name, field]) => sum + name.length + 4 + longest(field), 2)
  // The record as it was read comes along.
  return 'seen' in (schema.properties ?? {}) ? 2 * length : length
}

it('every endpoint takes the longest body that its own limits allow, or says that it takes less', () => {
  const tooShort = endpoints.filter(
    (endpoint) =>
      endpoint.largestBody === usualBody(endpoint.access) && longest(schemaOf(endpoint)) > endpoint.largestBody,
  )
  expect(tooShort.map(({ route }) => route)).toEqual([])
})

/** As many as fit in. */
const filled = (length: number, begin: string, part: (number: number) => string, end: string): string => {
  const parts: string[] = []
  // The step runs after the push, so it subtracts the part just added and its comma. Stopping at
  // 30 leaves room for a whole part.
  for (let left = length - begin.length - end.length; left > 30; left -= (parts.at(-1)?.length ?? 0) + 1) {
    parts.push(part(parts.length))
  }
  return begin + parts.join() + end
}

const manyNames = (length: number): string => filled(length, '{', (number) => `"n${number}":0`, '}')

/** Each list of the body with nothing but empty records, which all lack everything. */
function* withEmptyRows(schema: Schema, length: number, begin = '', end = ''): Generator<string> {
  for (const variant of variantsOf(schema) ?? []) yield* withEmptyRows(variant, length, begin, end)
  if (schema.type === 'array') yield filled(Math.min(length, 400_000), `${begin}[`, () => '{}', `]${end}`)
  // The path is wrapped around the list: for a field `lines`, begin grows by `{"lines":` and end
  // by `}`.
  for (const [name, field] of fieldsOf(schema)) yield* withEmptyRows(field, length, `${begin}{"${name}":`, `}${end}`)
}

it('no body that an endpoint takes holds up the others', async () => {
  const house = await openHouse()
  const [owner, operator] = [await house.owner(), await house.operator()]
  const names = new Map([8 * 1024, 128 * 1024, longBody].map((length) => [length, manyNames(length)]))
  const halts = readHalts()
  for (const endpoint of endpoints) {
    const { method, path, access, largestBody } = endpoint
    const caller = isForConsole(access) ? operator : owner
    // The workspace goes in first, else the general pattern would put a random id in its place.
    const route = `${method} ${path.replace(':workspace_id', owner.workspaceId).replace(/:\w+/g, newId())}`
    const bodies = [names.get(largestBody) ?? manyNames(largestBody), ...withEmptyRows(schemaOf(endpoint), largestBody)]
    for (const body of bodies) await house.request(route, access === 'anyone' ? undefined : caller, body)
  }
  // Else they were turned away before anybody looked at them.
  const isStillIn = [house.request('GET /api/accounts', owner), house.request('GET /api/admin/users', operator)]
  expect((await Promise.all(isStillIn)).map(({ status }) => status)).toEqual([200, 200])
  expect(halts()).toEqual([])
})
