import { z } from 'zod'
import type { Day as DayText } from '../../dates.ts'
import { endpoint, reply } from '../../endpoint.ts'
import { Day, inOrder, wrongOrder } from '../../inputs.ts'
import { contractReaders } from '../readers.ts'

/** On which day people hear of a contract that ends, or of one of its payments. */
export interface ContractReminder {
  id: string
  status: 'pending' | 'sent'
  remind_at: DayText
  /** Before the contract's end; others have none. */
  days_before: number | null
  /** What it is of, where not of the end: a payment, or the new end of a contract that has renewed itself. */
  about: string | null
}

const ContractId = z.uuid('请选择合同')

export const contractRemindersApi = {
  list: endpoint('GET /api/contract-reminders', contractReaders, {
    query: z.object({ contract_id: ContractId }),
    reply: reply<{ reminders: ContractReminder[] }>(),
  }),
  autoGenerate: endpoint('POST /api/contract-reminders/auto-generate', 'contracts:remind', {
    act: ['create', 'contract_reminder'],
    body: z.object({
      contract_id: ContractId,
      days_before: z
        .array(
          z
            .number('请选择提醒天数')
            .int('提醒天数应为整数')
            .min(0, '提醒天数不能小于 0')
            .max(365, '最早提前 365 天提醒'),
        )
        .min(1, '请至少选择一个提醒日')
        .max(20, '最多设置 20 个提醒日')
        .default([30, 7, 0]),
    }),
    reply: reply<{ reminders: ContractReminder[] }>(),
  }),
  cancel: endpoint('DELETE /api/contract-reminders/:id', 'contracts:remind', {
    act: ['delete', 'contract_reminder'],
    reply: reply<{ id: string }>(),
  }),
}

const LegalReminderStatuses = ['pending', 'done'] as const

/** A dated thing to do that follows from a contract or a letter. */
export interface LegalReminder {
  id: string
  title: string
  due_date: DayText
  status: (typeof LegalReminderStatuses)[number]
}

export const legalRemindersApi = {
  list: endpoint('GET /api/legal-reminders', 'legal_reminder:view', {
    query: z
      .object({ from: Day.optional(), to: Day.optional() })
      .refine(({ from, to }) => inOrder(from, to), { path: ['from'], message: wrongOrder }),
    reply: reply<{ items: LegalReminder[] }>(),
    mostRows: 5000,
  }),
  update: endpoint('PATCH /api/legal-reminders/:id', 'legal_reminder:manage', {
    act: ['update', 'legal_reminder'],
    body: z.object({ status: z.enum(LegalReminderStatuses, '请选择提醒状态') }),
    reply: reply<LegalReminder>(),
  }),
}
