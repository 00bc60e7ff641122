/*
 * Defines the skills that work on the data of a workspace: reconciliation, tax filing correction
 * and case intake. Each entry spreads common first and then states its own fields, so an entry can
 * replace a shared value. The manifests carry paths to their instructions, not the instructions
 * themselves. They are built and frozen once, when the module loads.
 */
import { defineWorkspaceSkill, type SkillManifest } from './skill-manifest.ts'

/**
 * Gives a relative path without a slash at the end, so callers add their own: 'tax-filing-generic'
 * leads to .agents/skills/tax-filing-generic/SKILL.md.
 */
const libraryOf = (id: string) => `.agents/skills/${id}`

/**
 * The id is also the name of the folder, used for SKILL.md and for the four references. Changing
 * it moves all of these paths, so the folder has to be renamed with it.
 */
const reconciliation = 'accounting-invoice-bank-reconciliation'
const filing = 'tax-filing-generic'
const intake = 'litigation-case-intake'

/**
 * The arrays in here are shared by the entries that do not replace them, and the first definition
 * freezes them for all. Confirmation is required even of the two read-only skills, unlike in the
 * litigation catalogue, where read-only rows go without. Reconciliation replaces the empty
 * resourceRefs with its own list, which works because common is spread before it.
 */
const common = {
  version: '1.0.0',
  jurisdictions: ['CN'],
  riskLevel: 'draft',
  resourceRefs: [],
  dependencySkillIds: [],
  conflictSkillIds: [],
  requiresConfirmation: true,
} as const

/** The skills that the service runs. */
export const WorkspaceSkillManifests: readonly SkillManifest[] = Object.freeze([
  defineWorkspaceSkill({
    ...common,
    id: reconciliation,
    title: '发票与资金核对',
    description: '把银行流水、发票、记账凭证与税务资料整理成可追溯的差异和补证链。',
    whenToUse: ['对账', '勾稽', '银行流水', '发票', '凭证', '差异', '补证'],
    domains: ['accounting', 'finance'],
    intents: ['bookkeeping', 'data_operations', 'reconciliation'],
    workflowStages: [],
    roles: ['owner', 'admin', 'member', 'viewer'],
    pageRoutes: ['invoice', 'ledger', 'reports', 'agent'],
    requiredContext: ['workspace_business', 'financial_evidence'],
    requiredCapabilities: ['invoices.query', 'bank_transactions.query', 'ledger.query_account_detail'],
    activationPolicy: 'suggest',
    instructionRef: `${libraryOf(reconciliation)}/SKILL.md`,
    resourceRefs: [
      'workflow.md',
      'evidence-and-missing-materials.md',
      'workbook-schema.md',
      'voucher-lifecycle-and-closing.md',
    ].map((name) => `${libraryOf(reconciliation)}/references/${name}`),
    toolNamespaces: ['invoice', 'bank', 'ledger', 'reports'],
    readOnly: true,
    requiresActionPlan: false,
  }),
  defineWorkspaceSkill({
    ...common,
    id: filing,
    title: '税务申报更正',
    description: '按工作区税务机关和辖区编排申报更正草稿、缺件与人工门户步骤。',
    whenToUse: ['报税', '申报', '更正', '税务机关', '税局', '税表'],
    domains: ['tax', 'finance'],
    intents: ['tax_filing'],
    workflowStages: [],
    roles: ['owner', 'admin', 'member'],
    pageRoutes: ['tax_filing', 'calendar_todos', 'agent'],
    requiredContext: ['workspace_business', 'tax_authority'],
    requiredCapabilities: ['tax_correction_tasks.query', 'tax_correction_tasks.create'],
    activationPolicy: 'explicit',
    instructionRef: `${libraryOf(filing)}/SKILL.md`,
    toolNamespaces: ['tax', 'compliance'],
    readOnly: false,
    requiresActionPlan: true,
  }),
  defineWorkspaceSkill({
    ...common,
    id: intake,
    title: '案件收案整理',
    description: '基于当前案件材料整理可核对的事实摘要、当事人、争点线索和缺件清单。',
    whenToUse: ['收案', '案件事实', '当事人', '争点', '证据缺口', '材料', '材料清单'],
    domains: ['litigation'],
    intents: ['compliance_qa', 'litigation_intake'],
    workflowStages: ['intake'],
    roles: ['owner', 'admin', 'member', 'viewer'],
    pageRoutes: ['litigation'],
    requiredContext: ['legal_case'],
    requiredCapabilities: ['litigation.case.context'],
    activationPolicy: 'suggest',
    instructionRef: `${libraryOf(intake)}/SKILL.md`,
    toolNamespaces: ['litigation'],
    readOnly: true,
    requiresActionPlan: false,
  }),
])
