import type { ReturnKind } from './kind.ts'

/** Too many sheets for a screen: people work on it in its workbook. */
export const citAnnual = {
  label: '企业所得税年度纳税申报表（A类，16张表）',
  period: 'annual',
  filing: 'cit_annual',
  asked: /所得税/,
  restsOn: { type: 'cit_quarterly', since: 'January', figure: '已预缴所得税额' },
} as const satisfies ReturnKind
