import type { VoucherProposal } from '../conversations/records.ts'
import { slotLabels, VoucherFieldLabels } from './slots.ts'

const completion = '请基于上一份凭证草稿补全并重新生成可确认方案。'
const rest = '。未提供的信息请继续明确追问，不要使用默认值。'
export const slotsFilled = '已通过表单补充记账信息，请继续当前记账流程。'

/** Asks for the newest draft with what its person has added; nothing where that is nothing. */
export function draftCompletion({ entryDate, description, attachmentCount }: VoucherProposal): string | undefined {
  const told = [
    entryDate && `${VoucherFieldLabels.entryDate}：${entryDate}`,
    description && `${VoucherFieldLabels.description}：${description}`,
    attachmentCount !== undefined && `${VoucherFieldLabels.attachmentCount}：${attachmentCount}`,
  ].filter(Boolean)
  return told.length > 0 ? completion + told.join('；') + rest : undefined
}

/** The facts by slot that a form has sent, as they were typed; undefined for what somebody has written. */
export function formFactsIn(text: string): Readonly<Record<string, string>> | undefined {
  const opening = [completion, slotsFilled].find((sentence) => text.startsWith(sentence))
  if (!opening) return undefined
  const told = text.slice(opening.length).replace(rest, '').trim()
  const names = [...slotLabels].map(([label]) => label).join('|')
  const found = [...told.matchAll(new RegExp(`(?:^|；)(${names})：`, 'g'))]
  return Object.fromEntries(
    found.map(({ 0: head, 1: label = '', index }, place) => [
      slotLabels.get(label) ?? label,
      told.slice(index + head.length, found[place + 1]?.index).trim(),
    ]),
  )
}
