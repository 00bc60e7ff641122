/*
 * Holds the reads and writes for tax rules that the admin pages share. Each read is filed under a
 * name from families, and each write lists all of those names among its refreshes, so the list, a
 * single rule and its history are renewed together.
 */
import { useRead } from '#client/core/query/use-read.ts'
import { useWrite } from '#client/core/query/use-write.ts'
import type { TaxRuleType } from '#domain/tax/facts.ts'
import { type PublishedTaxRule, taxRulesApi } from '#domain/tax/rule-versions/api.ts'

/**
 * A name added here is refreshed by every write below without further change.
 */
const families = { rules: 'admin-tax-rules', rule: 'admin-tax-rule', versions: 'admin-tax-rule-versions' } as const
/** Companies of the same person are told of the rules in force. */
const refreshes = [...Object.values(families), 'tax-policies']

interface TaxRuleFilter {
  rule_type?: TaxRuleType
  is_active?: 'true' | 'false'
}

export const useTaxRules = (query: TaxRuleFilter) => useRead(families.rules, taxRulesApi.list, { query })

/**
 * The id is filled in only to satisfy the parameter's type; with an undefined id both reads are
 * passed enabled as false.
 */
const asked = (id: string | undefined) => ({ params: { id: id ?? '' } })
export const useTaxRule = (id: string | undefined) =>
  useRead(families.rule, taxRulesApi.one, asked(id), { enabled: id !== undefined })
export const useTaxRuleVersions = (id: string | undefined) =>
  useRead(families.versions, taxRulesApi.versions, asked(id), { enabled: id !== undefined })

export const useCreateTaxRule = () =>
  useWrite(taxRulesApi.create, { action: '保存规则草稿', done: '规则草稿已创建，尚未影响在线计算', refreshes })
export const useUpdateTaxRule = () =>
  useWrite(taxRulesApi.update, { action: '保存规则草稿', done: '新草稿版本已创建，尚未影响在线计算', refreshes })
export const useRetireTaxRule = () =>
  useWrite(taxRulesApi.retire, { action: '停用规则', done: '规则已停用', refreshes })

export const useSubmitTaxRuleReview = () =>
  useWrite(taxRulesApi.submitReview, { action: '提交审核', done: '已提交审核', refreshes, isStep: true })
export const useApproveTaxRule = () =>
  useWrite(taxRulesApi.approve, {
    action: '运行验证并批准',
    done: '验证样例已通过，规则已批准',
    refreshes,
    isStep: true,
  })
/**
 * Takes a callback, unlike the other steps, because its answer also tells which entries are
 * outdated.
 */
export const usePublishTaxRule = (onDone: (rule: PublishedTaxRule) => void) =>
  useWrite(taxRulesApi.publish, {
    action: '发布规则',
    done: '规则已发布，将按生效日期自动启用',
    onDone,
    refreshes,
    isStep: true,
  })
