/*
 * Joins the agent tools for bank lines, matching, reconciliation and invoices into one list, in
 * that order.
 */
import type { AgentTool } from '../agent/index.ts'
import { invoiceTools } from './invoices/tools.ts'
import { bankLineTools } from './lines/tools.ts'
import { matchingTools } from './matching/tools.ts'
import { reconciliationTools } from './reconciliation/tools.ts'

export const bankingTools: AgentTool[] = [...bankLineTools, ...matchingTools, ...reconciliationTools, ...invoiceTools]
