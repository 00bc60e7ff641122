/*
 * Puts the annual return into the shape of the report: the company's particulars, the main form's
 * figures as decimal strings, and a list of what people still have to fill in. `annualReport`
 * works out the return once and passes it on to `leftToPeople`, so figures and hints come from the
 * same calculation.
 */
import { toDecimal } from '#domain/money.ts'
import type { TaxAnnualReport } from '#domain/tax/annual/api.ts'
import { type AnnualPreviewFigure, annualPreviewRows } from '#domain/tax/annual/preview.ts'
import { cellName } from '#domain/tax/annual/sheet.ts'
import { filerTypeOf } from '#domain/tax/filings.ts'
import type { Db } from '../../core/database/database.ts'
import { filerOf } from '../calendar/company.ts'
import { type MainlandCompany, mainlandCompany } from '../company.ts'
import { type AnnualReturn, annualReturn, gapOfYear } from './annual-return.ts'

export async function annualReport(db: Db, year: number): Promise<TaxAnnualReport> {
  const company = await mainlandCompany(db)
  const annual = await annualReturn(db, company, year)
  // A figure that the return lacks is shown as zero here; for missing reliefs, the list of manual
  // input tells the difference.
  const figures = annualPreviewRows.map(({ figure, field }) => [figure, toDecimal(annual.figureOf(field) ?? 0n)])
  return {
    year,
    a000000: {
      taxpayerIdNumber: taxNumberOf(company),
      taxpayerName: company.legalName ?? company.name,
      industry: company.industry ?? '',
      accountingStandard: company.accountingStandard ?? '',
      shareholders: [],
    },
    a100000: Object.fromEntries(figures) as Record<AnnualPreviewFigure, string>,
    needsManualInput: [
      ...[await gapOfYear(db, year)].filter((gap) => gap !== undefined),
      ...leftToPeople(company, annual),
    ],
  }
}

/**
 * Prefers the unified code to the older registration number. An empty result means that neither is
 * recorded, which `leftToPeople` turns into a reminder.
 */
export const taxNumberOf = (company: MainlandCompany): string =>
  company.unifiedSocialCreditCode ?? company.taxRegistrationNumber ?? ''

/** By the year's line numbers. */
function leftToPeople(company: MainlandCompany, { year, sheets, figureOf }: AnnualReturn): string[] {
  // Looked up by field because the number depends on the year's form; for 2022 it is 26.
  const reliefLine = sheets[0]?.lines.find(({ field }) => field === 'reliefs')?.no
  const items: [isOpen: boolean, item: string][] = [
    [
      filerTypeOf(filerOf(company)) === 'individual',
      '个体工商户不缴纳企业所得税，请改为申报个人所得税（经营所得），本表仅供参考',
    ],
    [taxNumberOf(company) === '', 'A000000：纳税人识别号（统一社会信用代码）'],
    [!company.industry, 'A000000：所属国民经济行业'],
    [company.employeeCount === null, 'A000000：从业人数（季度平均值）'],
    [true, 'A000000：主要股东名称、证件号码、投资比例和当年分红'],
    [
      figureOf('reliefs') === undefined,
      `A100000 第${reliefLine}行：减免所得税额。系统没有 ${year} 年度的企业所得税规则，其后各行随之留空`,
    ],
    [true, 'A105000：视同销售、不征税收入等账簿未反映的纳税调整项目'],
    [(figureOf(cellName('A105050', 13)) ?? 0n) > 0n, 'A105050：职工薪酬的实际发生额，以及以前年度结转的职工教育经费'],
    [
      (figureOf(cellName('A105060', 1)) ?? 0n) > 0n,
      'A105060：不允许扣除的广告费，以及以前年度结转的广告费和业务宣传费',
    ],
    [(figureOf(cellName('A102010', 21)) ?? 0n) > 0n, 'A105070：非公益性捐赠，以及以前年度结转的公益性捐赠'],
    [(figureOf(cellName('A107012', 2)) ?? 0n) > 0n, 'A107012：项目数量，以及各类研发费用在明细行次间的划分'],
  ]
  // Keeps the order of the table above. Entries marked `true` are told to every company, the
  // others only when their condition holds.
  return items.filter(([isOpen]) => isOpen).map(([, item]) => item)
}
