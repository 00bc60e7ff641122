/*
 * Builds the line below an answer from up to three kinds of parts: the module's label, the
 * confidence and a notice that depends on who made the answer and on its subject. Parts that don't
 * apply are false and are filtered out before joining.
 */
import type { AgentMessage } from '#domain/agent/conversations/records.ts'
import { ModuleFooterLabels } from '#domain/agent/conversations/workflow-labels.ts'
import {
  AI_DISCLAIMER_GENERAL,
  AI_DISCLAIMER_LEGAL,
  AI_GENERATED_LABEL,
  BuiltInRules,
  KNOWLEDGE_DISCLAIMER,
  RULE_ANALYSIS_DISCLAIMER,
} from '#domain/ai/labels.ts'
import { labelOf } from '#domain/options.ts'

/**
 * An unlisted confidence reads as 低, while an absent one leaves the part out.
 */
const levels: Readonly<Record<string, string>> = { high: '高', medium: '中' }

/** Who has made it, and that it replaces no adviser. */
function noticeFor({ module, intent, sources, risks }: AgentMessage): string[] {
  const isByRules = intent === BuiltInRules
  const isReview = module === 'contract_review' || risks !== undefined
  const isOfLaw = module === 'compliance_qa' || sources !== undefined
  // Answers by rules carry no AI label. Review is tested first, so one with both risks and sources
  // gets the legal disclaimer, not the knowledge one.
  if (isByRules) {
    if (isReview) return [AI_DISCLAIMER_LEGAL]
    return [isOfLaw ? KNOWLEDGE_DISCLAIMER : RULE_ANALYSIS_DISCLAIMER]
  }
  return [AI_GENERATED_LABEL, isReview || isOfLaw ? AI_DISCLAIMER_LEGAL : AI_DISCLAIMER_GENERAL]
}

/** What every answer says about itself, in one quiet line. */
export function aboutAnswer(message: AgentMessage): string {
  const { module, confidence } = message
  const kind = Object.hasOwn(ModuleFooterLabels, module) && labelOf(ModuleFooterLabels, module)
  const certainty = confidence !== undefined && `置信度：${levels[confidence] ?? '低'}`
  return [kind, certainty, ...noticeFor(message)].filter(Boolean).join(' · ')
}
