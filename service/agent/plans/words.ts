import type { PlanCard, PlanEntry, PlanField, PlanValue } from '#domain/agent/plans/plans.ts'
import { labelOf } from '#domain/options.ts'
import { recordOf } from '#domain/records.ts'
import { isSame } from '#domain/seen.ts'
import { refuse } from '../../core/refusal.ts'

/** For a field that tells people nothing, such as the draft from which a record is made. */
export const unsaid = null

type Said<Value> = readonly [label: string, say: (value: Value) => string]

interface Listed<Entry> {
  label: string
  words: Words<Entry>
  title?: (entry: Entry) => string
  /** Where entries are records, what tells them apart: one that changes is then no new one. */
  idOf?: (entry: Entry) => string | undefined
}

/** How a field is called, and how its value reads where that isn't plain text. */
type Word<Value> =
  | (Value extends string | number | boolean ? string : never)
  | Said<Value>
  | (Value extends readonly (infer Entry)[] ? Listed<Entry> : never)
  | typeof unsaid

/** The words of a payload, in the order in which its card tells them: short and weighty ones first. */
export type Words<Payload> = { readonly [Field in keyof Payload]-?: Word<NonNullable<Payload[Field]>> }

/** For a code that people know by its name. */
export const named = (label: string, names: Readonly<Record<string, string>>): Said<string> => [
  label,
  (code) => labelOf(names, code),
]

/** Puts a payload into words. Fields that stay empty need none. */
export const fieldsOf = <Payload extends object>(words: Words<Payload>, payload: Payload): PlanField[] =>
  inWords(words, payload, undefined, false)

/** Of a change, only what becomes different from the record as it stands. */
export function changesOf<Payload extends object>(
  words: Words<Payload>,
  payload: Payload,
  before: { readonly [Field in keyof Payload]?: Payload[Field] | null },
): PlanField[] {
  const changes = inWords(words, payload, before, false)
  if (changes.length === 0) throw refuse(422, 'NOTHING_CHANGES', '已是这些内容，无需修改')
  return changes
}

type AnyWord = string | Said<unknown> | Listed<unknown> | typeof unsaid

const plain = (value: unknown): string => (typeof value === 'boolean' ? (value ? '是' : '否') : String(value))

/** `isWhole` tells what stays as it is, too. */
const inWords = (words: object, payload: unknown, before: unknown, isWhole: boolean): PlanField[] =>
  Object.entries(words as Record<string, AnyWord>).flatMap(([name, word]): PlanField[] => {
    const [value, old] = [recordOf(payload)[name], recordOf(before)[name]]
    if (word === unsaid || value === undefined) return []
    if (typeof word === 'object' && 'words' in word) {
      const entries = entriesIn(word, listOf(value), before ? listOf(old) : undefined)
      return entries.length > 0 ? [{ label: word.label, entries }] : []
    }
    const [label, say] = typeof word === 'string' ? [word, plain] : word
    const [said, was] = [value, old].map((one) => ((one ?? '') === '' ? '' : say(one)))
    if (before && said !== was) return [{ label, before: was || '空', value: said || '空' }]
    return said && (!before || isWhole) ? [{ label, value: said }] : []
  })

const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : [])

/** The list as it will be, and before it whatever leaves it. Nothing where it stays as it is. */
function entriesIn({ words, title, idOf }: Listed<unknown>, after: unknown[], before?: unknown[]): PlanEntry[] {
  const tell = (entry: unknown, old?: unknown): PlanEntry => ({
    ...(title && { title: title(entry) }),
    fields: inWords(words, entry, old, true),
  })
  const told = after.map((entry) => tell(entry))
  if (!before) return told
  const earlier = before.map((entry) => tell(entry))
  if (isSame(earlier, told)) return []
  const keyOf = idOf ?? ((entry: unknown) => JSON.stringify(tell(entry)))
  const left = before.map((entry) => ({ key: keyOf(entry), entry }))
  const entries = after.map((entry): PlanEntry => {
    const key = keyOf(entry)
    const place = left.findIndex((one) => key !== undefined && one.key === key)
    const [old] = place < 0 ? [] : left.splice(place, 1)
    return old ? tell(entry, old.entry) : { ...tell(entry), change: 'added' }
  })
  return [...left.map(({ entry }): PlanEntry => ({ ...tell(entry), change: 'removed' })), ...entries]
}

/** What the books said before, which nobody has made up. */
export const earlierValues = (fields: readonly PlanField[]): string[] =>
  fields.flatMap((field) =>
    'entries' in field ? field.entries.flatMap((entry) => earlierValues(entry.fields)) : (field.before ?? []),
  )

const changes = { added: '新增 ', removed: '删除 ' }

const valueInText = ({ label, before, value }: PlanValue): string =>
  `${label}：${before === undefined ? '' : `${before} → `}${value}`

const entryInText = ({ title, change, fields }: PlanEntry, place: number): string =>
  `${place + 1}. ${change ? changes[change] : ''}${[title, linesOf(fields).join('，')].filter(Boolean).join('：')}`

const linesOf = (fields: readonly PlanField[]): string[] =>
  fields.flatMap((field) =>
    'entries' in field ? [`${field.label}：`, ...field.entries.map(entryInText)] : valueInText(field),
  )

/** For models, and for whatever shows plain text. */
export const cardInText = ({ title, fields }: PlanCard): string => [title, ...linesOf(fields)].join('\n')
