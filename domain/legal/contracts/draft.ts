import { z } from 'zod'
import { optionalText } from '../../inputs.ts'
import { ContractTypes, usualAlertDays, usualNoticeDays } from './catalogues.ts'

/* What a new contract is sent as, by the form, by what reads files and by the assistant. */

/** Models write figures as numbers; everything of ours as text. */
export const Figure = z.union([z.string().trim().max(30), z.number().transform(String)])
const text = (what: string, longest: number) =>
  optionalText(what, longest)
    .transform((typed) => typed ?? undefined)
    .optional()
/** Checked with the rest, where the message can say which day is wrong. */
const DayText = z
  .string()
  .trim()
  .max(20)
  .nullable()
  .transform((typed) => typed || undefined)
  .optional()

const PaymentNodeDraft = z.object({
  id: z.uuid().optional(),
  sequenceNo: z.number().int().optional(),
  label: z.string().trim().max(100, '付款节点名称最多100个字符').default(''),
  percentage: z
    .number()
    .nullable()
    .transform((share) => share ?? undefined)
    .optional(),
  amount: Figure.default(''),
  expectedDate: z.string().trim().max(20).default(''),
  direction: z.enum(['receivable', 'payable'], '请选择应收或应付'),
  terms: text('付款条件', 1000),
})

export const ContractAttachmentDraft = z.object({
  fileUrl: z.string().max(2000),
  fileName: z.string().max(300),
  mimeType: z.string().max(200).optional(),
  uploadedAt: z.iso.datetime().optional(),
})

export const ContractDraft = z.object({
  /** Of the form: a contract saved under it a second time is the first one. */
  draftId: z.uuid().optional(),
  title: z.string().trim().max(200, '合同名称最多200个字符').default(''),
  contractNumber: text('合同编号', 100),
  contractType: z.enum(ContractTypes, '请选择合同类型').default('other'),
  partyA: z.string().trim().max(200, '本方名称最多200个字符').default(''),
  counterpartyName: z.string().trim().max(200, '对方名称最多200个字符').default(''),
  counterpartyPartnerId: z.uuid().optional(),
  counterpartyCreditCode: text('统一社会信用代码', 18),
  counterpartyContact: text('联系人', 100),
  counterpartyPhone: text('联系方式', 100),
  contractSubject: text('合同标的', 2000),
  amount: Figure.nullable()
    .transform((typed) => typed ?? undefined)
    .optional(),
  currency: z
    .string()
    .trim()
    .toUpperCase()
    .regex(/^([A-Z]{3})?$/, '请选择币种')
    .default(''),
  signedDate: DayText,
  startDate: DayText,
  endDate: DayText,
  autoRenewal: z.boolean().default(false),
  renewalNoticeDays: z.number().default(usualNoticeDays),
  alertDays: z
    .array(z.number().int().min(1).max(3650))
    .max(20)
    .default([...usualAlertDays]),
  status: z.enum(['active', 'draft']).default('active'),
  remark: text('备注', 2000),
  attachment: ContractAttachmentDraft.optional(),
  paymentPlan: z.array(PaymentNodeDraft).max(500, '一份合同最多500个付款节点').default([]),
  extraction: z
    .object({
      sourceKind: z.enum(['file', 'text']),
      confidence: z.number().min(0).max(1),
      warnings: z.array(z.string().max(500)).max(50),
    })
    .default({ sourceKind: 'text', confidence: 1, warnings: [] }),
})
export type ContractDraft = z.output<typeof ContractDraft>
