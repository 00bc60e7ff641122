/*
 * Reads templates and clauses, checks and generates contracts, and holds two plain helpers: one
 * fills variables from the company's record, the other filters the templates by search and
 * category. Both reads use the long cache policy.
 */
import { CachePolicies } from '#client/core/cache/client.ts'
import { useRead } from '#client/core/query/use-read.ts'
import { useWrite } from '#client/core/query/use-write.ts'
import { contractTemplatesApi } from '#domain/legal/templates/api.ts'
import type { ContractTemplate, ContractValues } from '#domain/legal/templates/template.ts'

export const useContractTemplates = () =>
  useRead('contract-templates', contractTemplatesApi.list, {}, CachePolicies.LONG)

/** Those that fit the chosen template. */
export const useContractClauses = (contractType: string | undefined) =>
  useRead(
    'contract-clauses',
    contractTemplatesApi.clauses,
    { query: contractType ? { contract_type: contractType } : {} },
    {
      ...CachePolicies.LONG,
      enabled: contractType !== undefined,
    },
  )

/**
 * Asks the server to check the values; its errors come back in a normal answer, apart from a
 * failed request.
 */
export const useValidateContract = () => useWrite(contractTemplatesApi.validate, { action: '检查合同参数' })
export const useGenerateContract = () => useWrite(contractTemplatesApi.generate, { action: '生成合同' })

/** What the template takes from the company's own record. */
export function filledFrom(company: object | null, { variables }: ContractTemplate): ContractValues {
  // May be null; the lookup below then finds nothing and the result is an empty object.
  const record = company as Record<string, unknown> | null
  return Object.fromEntries(
    variables.flatMap(({ name, auto_fill_from: source }) => {
      // A source of 'workspace.name' reads the record's name field. Variables without a source or
      // with an empty value get no key at all, so they still count as not filled in.
      const value = source && record?.[source.replace('workspace.', '')]
      return value ? [[name, String(value)]] : []
    }),
  )
}

/** As the user typed it, in any case. */
export const templatesWith = (
  { search, category }: { search: string; category: string },
  templates: readonly ContractTemplate[],
): ContractTemplate[] =>
  templates.filter(
    (template) =>
      (category === 'all' || template.category === category) &&
      (search.trim() === '' ||
        [template.name, template.description].some((text) => text.toLowerCase().includes(search.toLowerCase()))),
  )
