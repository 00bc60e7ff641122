/*
 * Holds the Chinese texts under which skills, their availability and what they lack are shown.
 * They are plain lookups by key, and the titles are taken from the manifests so that they are
 * written in one place.
 */
import type { SkillState } from './skills.ts'
import { WorkspaceSkillManifests } from './workspace-skills.ts'

/**
 * Keyed by SkillState, so a new state does not compile until it has a label here.
 */
export const SkillAvailabilityLabels: Readonly<Record<SkillState, string>> = {
  available: '现在可用',
  needs_context: '进入相关业务后可用',
  needs_authorization: '需管理员开放',
  catalog_only: '适用时自动推荐',
  disabled: '已关闭',
}

/** What a skill may lack: something to work on, or a right. */
export const SkillContextLabels: Readonly<Record<string, string>> = {
  workspace_business: '工作区业务资料',
  financial_evidence: '发票、银行流水或账簿资料',
  tax_authority: '税务机关配置',
  legal_case: '当前案件资料',
  'invoices.query': '读取发票',
  'bank_transactions.query': '读取银行流水',
  'ledger.query_account_detail': '读取账簿明细',
  'tax_correction_tasks.query': '读取税务更正任务',
  'tax_correction_tasks.create': '创建税务更正草稿',
  'litigation.case.context': '读取当前案件',
  'litigation.evidence.propose_index': '草拟证据目录',
  'litigation.sources.list_pins': '读取固定法规来源',
  'litigation.court_receipts.record': '记录法院回执',
  'litigation.tasks.propose': '草拟案件任务',
}

/**
 * Covers the workspace skills alone; the id of a litigation playbook finds nothing and gives
 * undefined.
 */
export const WorkspaceSkillTitles: Readonly<Record<string, string>> = Object.fromEntries(
  WorkspaceSkillManifests.map(({ id, title }) => [id, title]),
)
