export { ExchangeRateTable } from './exchange-rate-table.tsx'
