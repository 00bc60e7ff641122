import type { AgentTool } from '../agent/index.ts'
import { staffTools } from './staff/tools.ts'

export const payrollTools: AgentTool[] = [...staffTools]
