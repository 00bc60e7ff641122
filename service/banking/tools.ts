import type { AgentTool } from '../agent/index.ts'
import { invoiceTools } from './invoices/tools.ts'
import { bankLineTools } from './lines/tools.ts'
import { matchingTools } from './matching/tools.ts'

export const bankingTools: AgentTool[] = [...bankLineTools, ...matchingTools, ...invoiceTools]
