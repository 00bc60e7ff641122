const onPaper = '<sheetPr><pageSetUpPr fitToPage="1"/></sheetPr>'

/**
 * For the writer of workbooks: its sheets are printed as wide as the paper, or several, and on a single page where that is wanted.
 * Spreadsheet programs would cut off the last columns.
 */
export const printed = ({ isOnePage, pagesWide = 1 }: { isOnePage: boolean; pagesWide?: number }) => {
  const fit = `<pageSetup fitToWidth="${pagesWide}" fitToHeight="${isOnePage ? 1 : 0}"`
  const transform = (sheet: string): string => {
    const fitting = sheet.replace(/<worksheet[^>]*>/, (root) => root + onPaper)
    return fitting.includes('<pageSetup')
      ? fitting.replace('<pageSetup', fit)
      : fitting.replace('</worksheet>', `${fit} paperSize="9" orientation="portrait"/></worksheet>`)
  }
  return { files: { transform: { 'xl/worksheets/sheet{id}.xml': { transform } } } }
}
