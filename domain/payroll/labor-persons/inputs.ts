/*
 * Checks and normalises what is entered about such a person; only the name is required.
 */
import { z } from 'zod'
import { isMasked, plainNumber } from '../../id-number.ts'
import { optionalText, requiredText } from '../../inputs.ts'
import { maskedNumber } from '../staff/inputs.ts'

/**
 * A field left out of the request comes out as null, not as undefined.
 */
const text = (what: string, longest: number) => optionalText(what, longest).default(null)

/** Whatever is missing may be completed later. */
export const NewLaborPerson = z.object({
  name: requiredText('姓名', 100),
  id_card_no: z
    .string()
    .transform(plainNumber)
    .nullable()
    .default(null)
    .pipe(optionalText('身份证号', 18))
    .refine((typed) => !isMasked(typed ?? ''), maskedNumber),
  bank_name: text('开户行', 100),
  bank_account: text('银行账号', 50).refine((typed) => !isMasked(typed ?? ''), '银行账号含有 *，请填写完整账号'),
  bank_institution_code: text('银行机构代码', 50),
  bank_branch_code: text('网点号', 50),
  bank_branch_name: text('网点名称', 100),
})
/**
 * Shares its name with the schema, so one import brings both the value and the type.
 */
export type NewLaborPerson = z.output<typeof NewLaborPerson>
