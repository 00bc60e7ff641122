/*
 * Downloads the annual workbook through the API and recalculates it with a small spreadsheet
 * engine, to compare its formulas with the results stored beside them. openWorkbook unzips the
 * file, reads cells from the XML and turns formulas into JavaScript that fetches other cells
 * through resultIn. Tests can type a value into a cell and read what other lines become. The
 * bookings at the top level are shared by the tests, which each download a fresh workbook.
 */
import { strFromU8, unzipSync } from 'fflate'
import { describe, expect, it } from 'vitest'
import { bookkeeperOf } from '../../testing/books.ts'
import { type Caller, openHouse } from '../../testing/house.ts'

const house = await openHouse()
const { book, openBelow } = bookkeeperOf(house)

interface StoredCell {
  formula?: string | undefined
  value: string
}

/** The sheets of a workbook, worked out by the very formulas that stand in it. */
function openWorkbook(file: ArrayBuffer) {
  const parts = unzipSync(new Uint8Array(file))
  // A path that isn't in the archive reads as empty text, so a missing sheet shows up as one
  // without cells and not as an exception.
  const read = (path: string) => strFromU8(parts[path] ?? new Uint8Array())
  const plain = (xml: string) => xml.replaceAll('&lt;', '<').replaceAll('&gt;', '>').replaceAll('&quot;', '"')
  // Text cells marked t="s" hold an index into this list, so its order must stay that of the file.
  const shared = [...read('xl/sharedStrings.xml').matchAll(/<si>.*?<t[^>]*>(.*?)<\/t>.*?<\/si>/gs)].map(
    ([, text]) => text,
  )
  const names = [...read('xl/workbook.xml').matchAll(/<sheet [^>]*name="([^"]+)"/g)].map(([, name = '']) => name)
  const sheets = new Map(
    names.map((name, index) => {
      // Sheet files are numbered from 1 in the order of the names, hence index + 1. Cells without
      // a value don't match and are read as blank later.
      const cells = read(`xl/worksheets/sheet${index + 1}.xml`).matchAll(
        /<c r="(\w+)"([^>]*)>(?:<f>(.*?)<\/f>)?<v>(.*?)<\/v><\/c>/g,
      )
      return [
        name,
        new Map(
          [...cells].map(([, cell = '', style = '', formula, value = '']): [string, StoredCell] => [
            cell,
            { formula: formula && plain(formula), value: (style.includes('t="s"') && shared[Number(value)]) || value },
          ]),
        ),
      ]
    }),
  )
  const functions = {
    // As spreadsheet programs have it, these leave out blank cells.
    MIN: (...values: (number | null)[]) => Math.min(...values.filter((value) => value !== null)),
    MAX: (...values: (number | null)[]) => Math.max(...values.filter((value) => value !== null)),
    N: (value: number | null) => value ?? 0,
    // Rounds half away from zero to two places, whatever second argument the formula passes. The
    // small addition mends binary fractions: 1.005 * 100 is just under 100.5 and would otherwise
    // round to 1.00, not 1.01.
    ROUND: (amount: number) => (Math.sign(amount) * Math.round(Math.abs(amount) * 100 + 1e-6)) / 100,
    // Both branches are worked out before the call, unlike in a spreadsheet, which does no harm as
    // reading cells changes nothing but the cache.
    IF: (isSo: boolean, one: unknown, other: unknown) => (isSo ? one : other),
    COUNT: (...values: unknown[]) => values.filter((value) => typeof value === 'number').length,
  }
  const results = new Map<string, unknown>()
  function resultIn(sheet: string, cell: string): unknown {
    const place = `${sheet}!${cell}`
    // Asks with has and not by value, because a blank cell is kept as null and would otherwise be
    // worked out again.
    if (!results.has(place)) results.set(place, workOut(sheet, cell))
    return results.get(place)
  }
  function workOut(sheet: string, cell: string): unknown {
    const { formula, value = '' } = sheets.get(sheet)?.get(cell) ?? {}
    if (!formula) return value === '' ? null : Number.isNaN(Number(value)) ? value : Number(value)
    // 'A105000'!C34 becomes at("A105000","C34"), and a bare C34 gets the sheet that the formula
    // stands on. Then a single = becomes ===, while <= and >= are left as they are.
    const script = formula
      .replace(/(?:'(\w+)'!)?\b([A-Z]\d+)\b(?!')/g, (_, other = sheet, there) => `at("${other}","${there}")`)
      .replace(/([^<>])=/g, '$1===')
    // The spreadsheet functions are passed in as parameters under their own names. A formula that
    // comes to a blank gives 0, as it does in spreadsheet programs.
    return new Function('at', ...Object.keys(functions), `return (${script}) ?? 0`)(
      resultIn,
      ...Object.values(functions),
    )
  }
  const inCents = (result: unknown) => (typeof result === 'number' ? Number(result.toFixed(2)) : result)
  /** In the first column of amounts. */
  const cellIn = (sheet: string, line: string) => {
    // Looks for the line number in column A and takes its row. An unknown line leaves just "C",
    // which is no cell and so reads as null.
    const [cell = ''] =
      [...(sheets.get(sheet) ?? [])].find(([place, { value }]) => place[0] === 'A' && value === line) ?? []
    return `C${cell.slice(1)}`
  }
  return {
    names,
    sheets,
    resultIn,
    figure: (sheet: string, line: string) => inCents(resultIn(sheet, cellIn(sheet, line))),
    // The typed value replaces the whole cell, a formula included. The cache is emptied because
    // other cells may depend on it.
    type: (sheet: string, line: string, value: number) => {
      sheets.get(sheet)?.set(cellIn(sheet, line), { value: String(value) })
      results.clear()
    },
  }
}

async function download(owner: Required<Caller>, year: number) {
  const headers = { authorization: `Bearer ${owner.token}`, 'x-workspace-id': owner.workspaceId }
  const address = `/api/tax-filing-forms/cit-annual/workbook.xlsx?fiscal_year=${year}`
  const response = await house.app.request(address, { headers })
  expect(response.status).toBe(200)
  return openWorkbook(await response.arrayBuffer())
}

const owner = await house.owner()
await openBelow(owner, '5602.01', '业务招待费')
await openBelow(owner, '5601.01', '广告费')
// Sales of 5,000,000.55 less costs of 3,000,000, 100,000 and 900,000 leave the profit of
// 1,000,000.55 from which the adjustment test starts.
await book(owner, '1002', '5001', '5000000.55', '2026-03-05')
await book(owner, '5401', '1002', '3000000', '2026-03-05')
await book(owner, '5602.01', '1002', '100000', '2026-03-05')
await book(owner, '5601.01', '1002', '900000', '2026-03-05')

describe('the workbook of the annual return', () => {
  // One year has a rule for the tax and the other has none, so formulas with a stored number and
  // formulas with a blank result are both compared.
  it.each([2026, 2022])('has 16 sheets for %i, whose formulas give what stands beside them', async (year) => {
    const { names, sheets, resultIn } = await download(owner, year)
    expect(names.join()).toBe(
      '封面,填报表单,A000000,A100000,A101010,A102010,A104000,A105000,A105050,A105060,A105070,A105080,A106000,A107010,A107012,A107040',
    )
    const formulas = names.flatMap((name) =>
      [...(sheets.get(name) ?? [])].flatMap(([cell, { formula, value }]) => (formula ? [{ name, cell, value }] : [])),
    )
    // Without this the loop below would pass on a workbook in which no formula was recognised.
    expect(formulas.length).toBeGreaterThan(300)
    for (const { name, cell, value } of formulas) {
      const result = resultIn(name, cell)
      // A tiny negative remainder prints as -0.00, which is brought to the stored 0.00. A blank
      // text is compared as it is.
      const shown = typeof result === 'number' ? result.toFixed(2).replace(/^-0\.00$/, '0.00') : result
      expect(shown, `${name}!${cell}`).toBe(value)
    }
  })

  it('follows an adjustment that is typed in, up to the tax on its main sheet', async () => {
    const { figure, type } = await download(owner, 2026)
    // 1,000,000.55 of profit, 75,000.00 of entertainment and 149,999.92 of advertising beyond their limits.
    expect([figure('A100000', '28'), figure('A100000', '45')]).toEqual([1_225_000.47, 61_250.02])
    // 1,225,000.47 + 1,774,999.53 is exactly 3,000,000, the last income taxed at 5%. One cent
    // more, typed below, puts the whole income at 25%.
    type('A105000', '30', 1_774_999.53)
    expect([figure('A100000', '28'), figure('A100000', '45')]).toEqual([3_000_000, 150_000])
    type('A105000', '30', 1_774_999.54)
    expect(figure('A100000', '45')).toBe(750_000)
  })

  it('leaves the tax of a year without a rule to people, and works on with what they fill in', async () => {
    const { figure, type } = await download(owner, 2022)
    type('A101010', '3', 1_000_000)
    expect([figure('A100000', '25'), figure('A100000', '38')]).toEqual([250_000, ''])
    // The 250,000 of tax is 25% of the typed 1,000,000. Filling the waiting cell with 225,000 ends
    // the blank and leaves 25,000.
    type('A107040', '1', 225_000)
    expect(figure('A100000', '38')).toBe(25_000)
  })
})
