export { helpTools } from './tools.ts'
