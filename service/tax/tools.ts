/*
 * Joins the tools of six tax areas into one flat list for the agent, in the order given; a new
 * area has to be spread in here to be part of it.
 */
import type { AgentTool } from '../agent/index.ts'
import { calculationTools } from './calculations/tools.ts'
import { taxCorrectionTools } from './corrections/tools.ts'
import { dataTransferTools } from './data-transfers/tools.ts'
import { relatedPartyTools } from './related-parties/tools.ts'
import { returnTools } from './returns/tools.ts'
import { workpaperTools } from './workpapers/tools.ts'

export const taxTools: AgentTool[] = [
  ...returnTools,
  ...taxCorrectionTools,
  ...calculationTools,
  ...relatedPartyTools,
  ...dataTransferTools,
  ...workpaperTools,
]
