export { useFinanceDataQuality } from './checks/data-quality.ts'
