import { expect, it } from 'vitest'
import { z } from 'zod'
import { addDays } from '#domain/dates.ts'
import { isRecord, recordOf } from '#domain/records.ts'
import { memberNow } from '../../core/access/access.ts'
import { isId } from '../../core/ids.ts'
import { Refusal } from '../../core/refusal.ts'
import { toolbox } from '../../routes.ts'
import { openHouse } from '../../testing/house.ts'
import { writingToolsOf } from '../../testing/writing-tools.ts'
import { cardOf, type WritingTool } from './plans.ts'

/** What a plan keeps and doesn't tell, since nobody could be misled by it. */
const unsaid = new Set([
  // By these a draft is known again.
  ...[
    'draft_session_id',
    'run_id',
    'id',
    'source_entry_ids.*',
    'items.*.id',
    'items.*.source_entry_ids.*',
    'draft.draftId',
  ],
  'definition.components.*.id',
  // What the voucher was made from; the invoices that are booked already are named in a warning.
  ...['source', 'items.*.source', 'booked_before.*', 'items.*.booked_before.*'],
  // Belong to the account's code and name, or the line's other side, and are held to them.
  ...['account_id', 'credit', 'choices.*'].flatMap((field) => [`lines.*.${field}`, `items.*.lines.*.${field}`]),
  // Of the file, which is named by itself.
  ...['fileName', 'mimeType', 'uploadedAt'].map((field) => `draft.attachment.${field}`),
  ...['draft.extraction.confidence', 'draft.extraction.sourceKind'],
  // The place in the list, and which payment changes: `in-words.test.ts` has more of it.
  ...['payment_plan', 'draft.paymentPlan'].flatMap((plan) => [`${plan}.*.sequenceNo`, `${plan}.*.id`]),
  // Have a single value.
  ...['schemaVersion', 'dataScope.workspace', 'dataScope.periodRange', 'dimensions.*', 'mobileFallback.mode'].map(
    (field) => `definition.${field}`,
  ),
  // A record in another state is refused.
  ...['sha256', 'version', 'expectedVersion'],
])

interface Schema {
  properties?: Record<string, Schema>
  items?: Schema
  anyOf?: Schema[]
  enum?: unknown[]
}

/** "employees.*.name", each with what is allowed there. */
const fieldsIn = ({ properties, items, anyOf, ...own }: Schema, name = ''): [string, Schema][] => {
  const inside = (part: string) => (name ? `${name}.${part}` : part)
  if (anyOf) return anyOf.flatMap((one) => fieldsIn(one, name))
  if (items) return fieldsIn(items, inside('*'))
  if (properties) return Object.entries(properties).flatMap(([part, one]) => fieldsIn(one, inside(part)))
  return [[name, own]]
}

/** Each copy of a payload with another value in one of its fields. */
function* changed(value: unknown, schema: ReadonlyMap<string, Schema>, name = ''): Generator<[string, unknown]> {
  const inside = (part: string) => (name ? `${name}.${part}` : part)
  if (Array.isArray(value) && value.length === 0) yield [inside('*'), ['某']]
  else if (Array.isArray(value)) {
    for (const [place, one] of value.entries())
      for (const [field, other] of changed(one, schema, inside('*'))) yield [field, value.with(place, other)]
  } else if (isRecord(value)) {
    for (const [part, one] of Object.entries(value))
      for (const [field, other] of changed(one, schema, inside(part))) yield [field, { ...value, [part]: other }]
  } else if (schema.has(name)) yield [name, otherThan(value, schema.get(name)?.enum ?? [])]
}

function otherThan(value: unknown, choices: readonly unknown[]): unknown {
  if (choices.length > 0) return choices.find((choice) => choice !== value)
  if (typeof value === 'boolean') return !value
  if (typeof value === 'number') return Number.isInteger(value) ? Math.abs(value - 1) : value / 2
  const text = String(value)
  if (isId(text)) return crypto.randomUUID()
  if (/^\d{4}-\d{2}-\d{2}$/.test(text)) return addDays(text, -1)
  const last = text.charCodeAt(text.length - 1)
  return text.slice(0, -1) + (/[0-8a-y]$/i.test(text) ? String.fromCharCode(last + 1) : /9$/.test(text) ? '0' : '某')
}

const house = await openHouse()
const { company, given, propose, carryOut } = await writingToolsOf(house)

const fieldsOf = ({ payload }: WritingTool) =>
  new Map(fieldsIn(z.toJSONSchema(payload, { io: 'input', unrepresentable: 'any' }) as Schema))

/** By the name of the plan, since several tools may write the same. */
const told = new Map<string, Set<string>>()

let made = ''
it.each(given)('%s tells what it writes', async (name, argumentsFor, asking = company) => {
  const tool = toolbox.tools.get(name)
  if (!tool || !('plan' in tool)) throw new Error(`${name} writes nothing`)
  const { action_plan: plan, error } = await propose(asking, name, argumentsFor(made))
  expect(error).toBeUndefined()
  const { workspaceId, id: userId } = asking
  const { now } = house.clock
  const tell = (input: unknown) =>
    house.database.transact(asking, async (db) => {
      const member = await memberNow(db, { workspaceId, userId, scopes: null, now })
      return JSON.stringify(await cardOf({ db, member, userId, now }, tool, input))
    })

  const card = await tell(plan.input_payload)
  const fields = told.get(tool.plan) ?? new Set()
  told.set(tool.plan, fields)
  for (const [field, other] of changed(plan.input_payload, fieldsOf(tool))) {
    const isTold = await tell(other).then(
      (text) => text !== card,
      // Not even the rules between fields let it through.
      (problem) =>
        problem instanceof Refusal ||
        (problem instanceof z.ZodError && problem.issues.every(({ code }) => code === 'custom')),
    )
    if (!unsaid.has(field)) expect(isTold, `the card tells another ${field}`).toBe(true)
    fields.add(field)
  }

  const { body, acts } = await carryOut(plan, asking)
  expect(recordOf(body.action_plan).status).toBe('completed')
  made = acts.at(-1)?.id ?? made
})

it('leaves no field of any tool without words', () => {
  const writing = [...toolbox.tools.values()].filter((tool) => 'plan' in tool)
  const untold = writing.flatMap((tool) =>
    [...fieldsOf(tool).keys()]
      .filter((field) => !unsaid.has(field) && !told.get(tool.plan)?.has(field))
      .map((field) => `${tool.name}: ${field}`),
  )
  expect(untold).toEqual([])
})
