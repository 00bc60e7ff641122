/*
 * Joins the agent tools for staff, labor persons and achievements into one list.
 */
import type { AgentTool } from '../agent/index.ts'
import { achievementTools } from './achievements/tools.ts'
import { laborTools } from './labor-persons/tools.ts'
import { staffTools } from './staff/tools.ts'

export const payrollTools: AgentTool[] = [...staffTools, ...laborTools, ...achievementTools]
