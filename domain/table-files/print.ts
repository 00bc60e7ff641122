const onPaper = '<sheetPr><pageSetUpPr fitToPage="1"/></sheetPr>'

interface Paper {
  /** Else as many as its rows need. */
  isOnePage: boolean
  /** Sheets of paper beside each other. */
  pagesWide?: number
  /** The row that stands on every page, with the first column beside it; for workbooks of a single sheet. */
  headingRow?: number
}

/**
 * For the writer of workbooks: its sheets are printed as wide as the paper. Spreadsheet programs would cut off the last
 * columns.
 */
export const printed = ({ isOnePage, pagesWide = 1, headingRow }: Paper) => {
  const fit = `<pageSetup fitToWidth="${pagesWide}" fitToHeight="${isOnePage ? 1 : 0}"`
  const fitted = (sheet: string): string => {
    const fitting = sheet.replace(/<worksheet[^>]*>/, (root) => root + onPaper)
    return fitting.includes('<pageSetup')
      ? fitting.replace('<pageSetup', fit)
      : fitting.replace('</worksheet>', `${fit} paperSize="9" orientation="portrait"/></worksheet>`)
  }
  const headed = (workbook: string): string => {
    const sheet = `'${/<sheet [^>]*name="([^"]*)"/.exec(workbook)?.[1]}'`
    const titles = `${sheet}!$A:$A,${sheet}!$${headingRow}:$${headingRow}`
    return workbook.replace(
      '<definedNames/>',
      () =>
        `<definedNames><definedName name="_xlnm.Print_Titles" localSheetId="0">${titles}</definedName></definedNames>`,
    )
  }
  return {
    files: {
      transform: {
        'xl/worksheets/sheet{id}.xml': { transform: fitted },
        ...(headingRow && { 'xl/workbook.xml': { transform: headed } }),
      },
    },
  }
}
