/*
 * Describes the monthly VAT return of general taxpayers: output tax by rate, input tax, and what
 * is left to pay or to carry on. The lines are plain data that `fillReturn` works through from top
 * to bottom, so each one with a `from` has to stand below the lines it names.
 */
import { notBelowZero, sum } from './formula.ts'
import type { ReturnKind } from './kind.ts'
import type { ReturnLine } from './lines.ts'

/**
 * Used twice with opposite signs, so payable tax and remaining credit are never both above zero.
 * With 90,000 + 10,000 - 5,000 = 95,000 to deduct, output tax of 130,000 leaves 35,000 to pay,
 * while 60,000 leaves a credit of 35,000.
 */
const deductible = sum(['input_vat_total', 'prior_period_credit'], ['input_vat_transferred_out'])

const lines: readonly ReturnLine[] = [
  { field: 'sales_amount_total', label: '销售额合计', official: '1+5+7+8', section: '一、销项税额' },
  {
    field: 'output_vat_13',
    label: '销项税额(13%)',
    official: '附列资料（一）1、2',
    rule: 'vat.general.rate.13',
    isInput: true,
  },
  {
    field: 'output_vat_9',
    label: '销项税额(9%)',
    official: '附列资料（一）3、4',
    rule: 'vat.general.rate.9',
    isInput: true,
  },
  {
    field: 'output_vat_6',
    label: '销项税额(6%)',
    official: '附列资料（一）5',
    rule: 'vat.general.rate.6',
    isInput: true,
  },
  {
    field: 'output_vat_total',
    label: '销项税额合计',
    official: '11',
    from: sum(['output_vat_13', 'output_vat_9', 'output_vat_6']),
    look: 'strong',
  },
  { field: 'input_vat_total', label: '进项税额合计', official: '12', isInput: true, section: '二、进项税额' },
  { field: 'input_vat_transferred_out', label: '进项税额转出', official: '14', isInput: true },
  { field: 'prior_period_credit', label: '上期留抵税额', official: '13' },
  {
    field: 'vat_payable',
    label: '应纳税额',
    official: '19',
    from: notBelowZero(sum(['output_vat_total'], [deductible])),
    look: 'strong',
    section: '三、税额计算',
  },
  {
    field: 'current_period_credit',
    label: '期末留抵税额',
    official: '20',
    from: notBelowZero(sum([deductible], ['output_vat_total'])),
  },
  {
    field: 'tax_prepaid',
    label: '本期预缴税额',
    official: '28',
    isInput: true,
    doubt: {
      figure: 'paid_for_earlier',
      text: '其中 {} 与以前期间申报表的应补税额相同。如果缴纳的是以前期间的税款，请从本行减去，并把凭证改记到“未交增值税”。',
    },
  },
  {
    field: 'tax_due',
    label: '本期应补(退)税额',
    official: '34',
    from: sum(['vat_payable'], ['tax_prepaid']),
    look: 'due',
  },
]

/** The lines whose rate a rule decides. */
export const ratedLines = lines.filter(({ rule }) => rule)

/**
 * January carries on the credit of the December before, since the last period is looked for across
 * the turn of the year.
 */
export const vatGeneral = {
  label: '增值税纳税申报表（一般纳税人）',
  period: 'monthly',
  filing: 'vat',
  except: 'small_scale',
  asked: /增值税/,
  restsOn: { type: 'vat_general', since: 'last period', figure: '上期留抵税额' },
  form: { heading: '增值税纳税申报表（一般纳税人适用）', lines },
} as const satisfies ReturnKind
