/*
 * Holds the rules for what people enter about a data transfer and its export, with the messages
 * they see. The request and the form share one set of fields and differ in the categories: the
 * request brings an array, while the form brings one text that is split and then checked by the
 * same array rule.
 */
import { z } from 'zod'
import { requiredText } from '../../inputs.ts'
import { valuesOf } from '../../options.ts'
import { PartyPlaces } from '../related-parties/labels.ts'

/** "contract_metadata, payment_reference" as codes, also with Chinese commas. */
export const categoriesIn = (text: string): string[] =>
  text
    .split(/[,，、]/)
    .map((code) => code.trim())
    .filter(Boolean)

const shape = {
  origin_jurisdiction: z.enum(valuesOf(PartyPlaces), '请选择来源地'),
  destination_jurisdiction: z.enum(valuesOf(PartyPlaces), '请选择目的地'),
  recipient_name: requiredText('接收方'),
  purpose: requiredText('目的', 500),
  data_categories: z
    .array(requiredText('数据类别', 100), '请填写数据类别')
    .min(1, '请填写数据类别')
    .max(50, '数据类别最多50项'),
  legal_basis_reference: requiredText('依据记录', 500),
  minimization_note: requiredText('最小化说明', 1000),
}

/**
 * Compares two fields, so it sits on the whole object; `path` puts the message at the destination.
 */
export const NewDataTransfer = z
  .object(shape)
  .refine((transfer) => transfer.origin_jurisdiction !== transfer.destination_jurisdiction, {
    path: ['destination_jurisdiction'],
    message: '目的地与本主体在同一辖区，不属于跨境传输，请重新选择',
  })

/** The form has one field for all categories. */
export const DataTransferForm = z.object({
  ...shape,
  data_categories: requiredText('数据类别', 2000).transform(categoriesIn).pipe(shape.data_categories),
})

export const TransferExport = z.object({
  export_purpose: requiredText('导出目的', 500),
  export_destination: requiredText('接收方'),
  /** In the order in which the index lists them. */
  evidence_link_ids: z.array(z.uuid()).max(1000, '一份索引最多纳入1000条证据'),
})
