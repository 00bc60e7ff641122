export { readYear, workOutYear } from './annual-return.ts'
