/*
 * Assembles the spreadsheet of one year's corporate income tax return: a cover, a list of forms,
 * the basic information and the sheets of amounts. annualWorkbook loads the company and its
 * return, fixes the addresses of all lines, and only then builds the amount sheets, because their
 * formulas refer to one another. The results computed along the way travel separately and are
 * written beside the formulas when the file is produced. The helpers before it turn facts into
 * rows and read no database.
 */
import writeWorkbook, { type SheetData } from 'write-excel-file/node'
import { printed } from '#domain/table-files/print.ts'
import { type BasicFacts, basicInformation, shareholderColumns } from '#domain/tax/annual/basic-information.ts'
import { formOfYear } from '#domain/tax/annual/form.ts'
import { abolishedForms, annualForms } from '#domain/tax/annual/form-list.ts'
import { cellName } from '#domain/tax/annual/sheet.ts'
import { isForSmallOnes } from '#domain/tax/income-terms.ts'
import type { Db } from '../../core/database/database.ts'
import { type MainlandCompany, mainlandCompany } from '../company.ts'
import { type AnnualReturn, annualReturn, gapOfYear } from './annual-return.ts'
import { taxNumberOf } from './report.ts'
import {
  across,
  amountSheet,
  amountWidth,
  type Cell,
  entry,
  frame,
  heading,
  placesOf,
  text,
  withResults,
} from './workbook-cells.ts'

const title = (value: string, columns: number): Cell[] =>
  across(text(value, { fontSize: 16, fontWeight: 'bold', align: 'center', height: 36 }), columns)

/**
 * A row with an empty value is coloured as a place to type, while a known one gets a plain frame.
 * The gap, where there is one, adds a note between the declaration and the signature.
 */
function cover(company: MainlandCompany, year: number, gap: string | undefined): SheetData {
  const rows: [string, string][] = [
    ['税款所属期间', `${year}年1月1日 至 ${year}年12月31日`],
    ['纳税人识别号（统一社会信用代码）', taxNumberOf(company)],
    ['纳税人名称', company.legalName ?? company.name],
    ['金额单位', '人民币元（列至角分）'],
    ['法定代表人（签章）', ''],
    ['经办人', ''],
    ['经办人身份证号', ''],
    ['代理机构签章', ''],
    ['代理机构统一社会信用代码', ''],
    ['受理人', ''],
    ['受理税务机关（章）', ''],
    ['受理日期', ''],
  ]
  return [
    title('中华人民共和国企业所得税年度纳税申报表', 2),
    across(text('（A类，2017年版）', { align: 'center' }), 2),
    [],
    ...rows.map(([name, value]) => [text(name, { ...frame, height: 24 }), text(value, value ? frame : entry)]),
    [],
    across(
      text('谨声明：本纳税申报表是根据国家税收法律法规及相关规定填报的，是真实的、可靠的、完整的。', {
        wrap: true,
        height: 36,
      }),
      2,
    ),
    ...(gap ? [across(text(`注：${gap}。`, { wrap: true, height: 54 }), 2)] : []),
    across(text('纳税人（签章）：　　　　　　　　　年　　月　　日'), 2),
    [],
    across(
      text('浅黄色单元格可以填写，其余金额由公式计算，修改后各表随之更新。', {
        textColor: '#6B7280',
        wrap: true,
        height: 36,
      }),
      2,
    ),
  ]
}

/** A form is filled in once any of its amounts is. */
function formList({ sheets, figureOf }: AnnualReturn): SheetData {
  // The basic information is built apart from the amount sheets and has no amounts to judge by,
  // and the main form counts as filled even when its amounts are all zero.
  const alwaysFilled = ['A000000', 'A100000']
  // The double negation takes an amount of zero as no amount, so a sheet of zeros is listed as not
  // filled in.
  const filled = sheets
    .filter(({ code, lines }) =>
      lines.some(({ no, cells }) => cells.some((_, column) => !!figureOf(cellName(code, no, column + 1)))),
    )
    .map(({ code }) => code)
  const isFilled = (code: string) => [...alwaysFilled, ...filled].includes(code)
  // An abolished form is listed just when this year's return still has a sheet for it.
  return [
    title('企业所得税年度纳税申报表填报表单', 3),
    ['表单编号', '表单名称', '是否填报'].map((name) => heading(name)),
    ...annualForms
      .filter(({ code }) => !(code in abolishedForms) || sheets.some((sheet) => sheet.code === code))
      .map(({ code, title }) => [
        text(code, { ...frame, align: 'center' }),
        text(title, frame),
        text(isFilled(code) ? '是' : '否', { ...frame, align: 'center' }),
      ]),
  ]
}

/**
 * The layout follows the shareholder table, whose number of columns sets the width. Code and
 * content take one column each and the item spans the rest: with six columns it spans four. The
 * same count must fit the widths given in annualWorkbook.
 */
function basics(facts: BasicFacts): SheetData {
  const width = shareholderColumns.length
  return [
    title('A000000　企业所得税年度纳税申报基础信息表', width),
    [heading('代码'), ...across(heading('项目'), width - 2), heading('填报内容')],
    ...basicInformation(facts).map(([code, item, value]) => [
      text(code, { ...frame, align: 'center' }),
      ...across(text(item, frame), width - 2),
      typeof value === 'number' ? { value, type: Number, ...entry } : text(value, entry),
    ]),
    across(heading('主要股东及分红情况'), width),
    shareholderColumns.map((name) => heading(name)),
    ...Array.from({ length: 10 }, () => shareholderColumns.map(() => text('', entry))),
    [text('其余股东合计', frame), ...shareholderColumns.slice(1).map(() => text('', entry))],
  ]
}

const widths = (...columns: number[]) => columns.map((width) => ({ width }))

/** The return in the form of its year, with formulas from sheet to sheet. */
export async function annualWorkbook(db: Db, year: number): Promise<Uint8Array<ArrayBuffer>> {
  const company = await mainlandCompany(db)
  const annual = await annualReturn(db, company, year)
  // Needs all sheets at once: amountSheet throws on a name that has no place in this map.
  const places = placesOf(annual.sheets)
  const amounts = new Map(annual.sheets.map((sheet) => [sheet.code, amountSheet(sheet, annual, places)]))
  // Gives 0 for a code without a sheet, which keeps the array of widths valid.
  const amountColumns = (code: string): number =>
    annual.sheets.find((sheet) => sheet.code === code)?.columns.length ?? 0
  // Where the year has no rule, isSmall takes over that missing rule and doesn't become false, so
  // an undecided year differs from a company that isn't small.
  const facts = {
    averageAssets: annual.averageAssets,
    employees: company.employeeCount,
    industry: company.industry ?? '',
    accountingStandard: company.accountingStandard,
    isSmall: annual.rule && isForSmallOnes(annual.rule),
  }
  // In the form since 2024 the abolished codes still get a sheet, with a title and a note but no
  // amounts.
  const abolished = formOfYear(year) === 'since2024' ? Object.entries(abolishedForms) : []
  // More than four amount columns turn the page to landscape and narrow the name column from 62 to
  // 40. The four sticky rows are the heading rows that amountSheet writes. Sorting by code at the
  // end puts the sheets with notes in their place among the others.
  const forms = [
    ...[...amounts].map(([code, { data }]) => ({
      sheet: code,
      data,
      columns: widths(7, amountColumns(code) > 4 ? 40 : 62, ...Array<number>(amountColumns(code)).fill(amountWidth)),
      ...(amountColumns(code) > 4 && { orientation: 'landscape' as const }),
      stickyRowsCount: 4,
    })),
    ...abolished.map(([code, note]) => ({
      sheet: code,
      data: [
        title(`${code}　${annualForms.find((form) => form.code === code)?.title}`, 1),
        [text(note, { wrap: true, height: 48 })],
      ],
      columns: widths(72),
    })),
  ].sort((one, other) => one.sheet.localeCompare(other.sheet))
  // The sheet names of the amounts must stay the bare codes: formulas refer to them, and
  // withResults finds the results of a sheet by the same name.
  const workbook = writeWorkbook(
    [
      { sheet: '封面', data: cover(company, year, await gapOfYear(db, year)), columns: widths(38, 52) },
      { sheet: '填报表单', data: formList(annual), columns: widths(12, 70, 12) },
      { sheet: 'A000000', data: basics(facts), columns: widths(16, 14, 24, 16, 40, 22) },
      ...forms,
    ],
    {
      features: [
        printed({ isOnePage: false }),
        withResults(new Map([...amounts].map(([code, { results }]) => [code, results]))),
      ],
    },
  )
  return new Uint8Array(await workbook.toBuffer())
}
