/*
 * Tells a tool's JSON result from an ordinary answer and takes from it what a message shows.
 * parseToolEnvelope yields the readable text together with the envelope, or null for plain text;
 * messageFieldsFromEnvelope then accepts that envelope or null and picks out the message fields.
 */
import { isRecord, recordOf } from '../records.ts'
import type {
  AgentMessage,
  QueryResultCard,
  ToolEnvelope,
  VoucherLineProposal,
  VoucherProposal,
} from './conversations/records.ts'

const isText = (value: unknown): value is string => typeof value === 'string'

/** A card leads to a page of ours or nowhere: "//", "/\" and "https:" would lead out. */
export const isQueryResultCard = (value: unknown): value is QueryResultCard =>
  isRecord(value) &&
  value.kind === 'query_result' &&
  [value.id, value.title, value.summary].every(isText) &&
  (value.href === undefined || (isText(value.href) && /^\/(?![/\\])/.test(value.href)))

/** An answer that is a tool's result in JSON, with what is to be read of it; any other text is the answer itself. */
export function parseToolEnvelope(text: string): { content: string; envelope: ToolEnvelope | null } {
  if (!text.trim()) return { content: '', envelope: null }
  const parsed = jsonIn(text)
  // One of these keys is enough. JSON without them, such as {"a":1} or 12, remains the answer as
  // written.
  if (!isRecord(parsed) || !['tool_name', 'action_plan', 'data', 'error'].some((key) => Object.hasOwn(parsed, key))) {
    return { content: text, envelope: null }
  }
  const envelope: ToolEnvelope = parsed
  return { content: contentOf(envelope), envelope }
}

function jsonIn(text: string): unknown {
  try {
    return JSON.parse(text.trim())
  } catch {
    return undefined
  }
}

/**
 * The order decides: an error hides a plan, and a plan hides data. Null, 0 or false as data ends
 * in the general success sentence.
 */
function contentOf({ error, action_plan: plan, data }: ToolEnvelope): string {
  if (error) return error
  if (plan) return '已生成业务操作计划，请确认后执行。'
  if (isText(data)) return data
  return data ? JSON.stringify(data, null, 2) : '操作已完成。'
}

export function messageFieldsFromEnvelope(envelope: ToolEnvelope | null): Partial<AgentMessage> {
  const { entries, reasoning, voucher, result_cards: given } = recordOf(envelope?.data)
  const cards = Array.isArray(given) ? given.filter(isQueryResultCard) : []
  const plan = envelope?.action_plan
  // Absent parts add no key at all, so spreading the result over a message doesn't overwrite its
  // fields with undefined.
  return {
    ...(Array.isArray(entries) && { entries: entries as VoucherLineProposal[] }),
    ...(isText(reasoning) && { reasoning }),
    ...(isRecord(voucher) && { voucher: voucher as VoucherProposal }),
    ...(cards.length > 0 && { result_cards: cards }),
    ...(plan && { actionPlan: plan, action_plan: plan }),
  }
}
