/*
 * Narrows an unknown value to a known mode, or else gives the fallback.
 */
import type { AgentMode } from './records.ts'

export const AgentModes = ['ask', 'plan', 'agent'] as const satisfies readonly AgentMode[]

export const normalizeAgentMode = (value: unknown, fallback: AgentMode = 'ask'): AgentMode =>
  AgentModes.find((mode) => mode === value) ?? fallback
