/**
 * Builds the sample workbook for download: a heading and five accounts whose debits and credits
 * both total 560000, so the sample itself balances.
 */
const cells = [
  ['科目编码', '科目名称', '借方金额', '贷方金额'],
  ['1001', '库存现金', '10000', '0'],
  ['1002', '银行存款', '500000', '0'],
  ['1122', '应收账款', '50000', '0'],
  ['2202', '应付账款', '0', '30000'],
  ['3001', '实收资本', '0', '530000'],
]

export async function createOpeningBalanceTemplate(): Promise<Blob> {
  // Loaded only when somebody asks for the template.
  const { default: writeWorkbook } = await import('write-excel-file/browser')
  return writeWorkbook(cells, { sheet: '期初余额', columns: [12, 20, 16, 16].map((width) => ({ width })) }).toBlob()
}
