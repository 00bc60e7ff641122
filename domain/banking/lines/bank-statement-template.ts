/** For people whose bank exports something that we can't read. */
export const bankStatementTemplate = [
  'transaction_date,transaction_type,amount,description,counterparty,reference_number',
  '2026-01-03,debit,3200.00,云主机服务费,某某网络科技有限公司,BANK20260103001',
  '2026-01-02,credit,45000.00,销售回款,某某客户,BANK20260102002',
  '2026-01-01,debit,150.00,银行手续费,示例银行,BANK20260101003',
].join('\n')
