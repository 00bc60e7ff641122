/*
 * Holds the texts that a screen shows for the assistant's modes, and finds them by a value of
 * unknown type.
 */
import type { AgentMode, AgentSurface } from './records.ts'

export interface AgentModeEntry {
  value: AgentMode
  label: string
  description: string
  capability: string
  placeholder: string
}

/**
 * The first entry also serves values that aren't found, so `ask` has to stay in front.
 */
export const AgentModeCatalogue: readonly AgentModeEntry[] = [
  {
    value: 'ask',
    label: '询问',
    description: '只读回答与分析',
    capability: '不会主动执行写入操作',
    placeholder: '询问当前页面…',
  },
  {
    value: 'plan',
    label: '规划',
    description: '先生成计划并等待确认',
    capability: '确认前不会执行行动计划',
    placeholder: '描述需要规划的任务…',
  },
  {
    value: 'agent',
    label: '执行',
    description: '使用 Agent 能力完成任务',
    capability: '写入操作仍需遵循行动计划确认',
    placeholder: '随心输入',
  },
]

/**
 * The cast holds as long as the catalogue isn't empty.
 */
export const agentModeFor = (mode: unknown): AgentModeEntry =>
  AgentModeCatalogue.find(({ value }) => value === mode) ?? (AgentModeCatalogue[0] as AgentModeEntry)

export const composerPlaceholderFor = (mode: unknown): string => agentModeFor(mode).placeholder

/**
 * The copilot starts in the read-only mode.
 */
export const defaultModeForSurface = (surface: AgentSurface): AgentMode => (surface === 'copilot' ? 'ask' : 'agent')
