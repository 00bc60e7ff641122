import type { ActionPlan } from '../plans/plans.ts'
import type { CitedSource, ReplyFields, VoucherLineProposal } from './records.ts'

export const RunStageLabels = {
  queued: '已排队',
  processing: '正在理解您的问题',
  ocr: '正在识别附件',
  parsing: '正在解析结构化数据',
  partial: '正在整理中间结果',
  action_plan: '正在生成行动方案',
  completed: '已完成',
  failed: '处理失败',
  cancelled: '已取消',
} as const
export type RunStage = keyof typeof RunStageLabels

/** Structured progress of a run, ordered by `sequence`. */
export interface AgentRunEvent {
  agent_event_version: 1
  sequence: number
  run_id: string
  stage: RunStage
  status: string
  label?: string
  step?: { index: number; total: number }
  progress?: number
  payload?: { action_plan?: ActionPlan; connection_status?: string }
  error?: { message: string }
}

/** One frame of a streamed reply. */
export type AgentStreamEvent =
  | AgentRunEvent
  | { type: 'content'; content: string }
  | { type: 'reasoning'; reasoning: string }
  | { type: 'progress'; message: string }
  | { type: 'sources'; sources: CitedSource[]; diagnostic_id?: string; confidence?: string }
  | { type: 'entries'; entries: VoucherLineProposal[] }
  | ({
      type: 'metadata'
      session_id?: string
      chat_id?: string
      run_id?: string
      module?: string
      action_plan?: ActionPlan
      /** In place of everything said so far. */
      answer?: string
    } & ReplyFields)
  | { type: 'error'; error: string; code?: typeof runCancelled }
  | { type: 'done' }

/** Tells that an answer ended because its person stopped it, which is no failure. */
export const runCancelled = 'AGENT_RUN_CANCELLED'

export const isRunEvent = (frame: unknown): frame is AgentRunEvent => {
  const { agent_event_version: version, sequence, run_id: runId } = frame as Partial<AgentRunEvent>
  return version === 1 && typeof sequence === 'number' && typeof runId === 'string'
}
