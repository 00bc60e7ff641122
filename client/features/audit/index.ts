export { BusinessLog } from './business-log.tsx'
