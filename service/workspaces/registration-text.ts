/*
 * Pulls registration fields out of plain text by their Chinese labels, then fills two gaps by
 * pattern. The label reader runs first; the searches for a bare credit code and a taxpayer type
 * supply only what it left empty, so a labelled value wins.
 */
import {
  type ExtractedRegistration,
  normalizeUscc,
  type RegistrationFieldKey,
  usccPattern,
} from '#domain/registration/index.ts'
import { labelReader } from '../file-formats/index.ts'

/**
 * Labels separated by spaces are alternatives for one field. Some contain a label of another
 * field: 地址 stands for the invoice address, 注册地址 for the registered one.
 */
const readLabels = labelReader<RegistrationFieldKey>({
  names: [
    [
      'unified_social_credit_code',
      '统一社会信用代码/纳税人识别号 统一社会信用代码 纳税人识别号 营业执照号 注册号 税号 信用代码',
    ],
    ['legal_name', '企业全称 公司全称 企业名称 公司名称 单位名称 纳税人名称 名称 公司 抬头'],
    ['legal_representative', '法定代表人 法人代表 经营者 负责人 投资人 法人'],
    ['registered_address', '注册地址 登记住所 经营场所 主要经营场所 营业场所 住所'],
    ['invoice_address', '开票地址 地址'],
    ['invoice_bank_name', '开户银行 开户行 银行名称'],
    ['invoice_bank_account', '银行账号 银行帐号 开户账号 账号 帐号'],
    ['invoice_phone', '开票电话'],
    ['contact_phone', '联系电话 手机号码 手机 电话'],
    ['contact_email', '电子邮箱 联系邮箱 邮箱 邮件 E-mail Email'],
    ['business_scope', '经营范围'],
    ['industry', '所属行业 行业'],
    ['company_type', '公司类型 企业类型 主体类型 类型'],
    ['taxpayer_type', '纳税人类型 纳税人资格'],
    ['accounting_standard', '会计准则 会计制度'],
    ['legal_identifier', '商业登记号码 商业登记编号'],
    ['tax_identifier', '税务登记号 税务档案号码 纳税人编号'],
  ],
  long: ['business_scope'],
})

/** Reads a licence, a certificate or a card without a model. */
export function readRegistration(text: string): ExtractedRegistration {
  const fields: ExtractedRegistration = readLabels(text)
  // The guards on both sides keep 18 characters from being cut out of a longer run, such as a
  // 20-digit account number.
  const code = normalizeUscc(text)
    .match(/(?<![0-9A-Z])[0-9A-HJ-NP-RTUWXY]{18}(?![0-9A-Z])/g)
    ?.find((word) => usccPattern.test(word) && /^9/.test(word))
  if (code) fields.unified_social_credit_code ??= code
  const taxpayer = /一般纳税人|小规模纳税人/.exec(text)?.[0]
  if (taxpayer) fields.taxpayer_type ??= taxpayer
  return fields
}
