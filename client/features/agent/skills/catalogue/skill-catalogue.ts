/*
 * Joins the five skill groups into one list of groups and one of entries, and searches them by
 * text. The order of the groups in one tuple decides the order of both lists, and the search keeps
 * it.
 */
import type { SkillCatalogEntry, SkillCatalogueGroup } from './entry.ts'
import { contentAndGrowth } from './groups/content-and-growth.ts'
import { corporateLegal } from './groups/corporate-legal.ts'
import { domainRuntime } from './groups/domain-runtime.ts'
import { engineeringDelivery } from './groups/engineering-delivery.ts'
import { portalOperations } from './groups/portal-operations.ts'

/** What is meant for software engineers stands last. */
const all = [domainRuntime, portalOperations, corporateLegal, contentAndGrowth, engineeringDelivery] as const

/**
 * Taken from the groups themselves, so a group added to the tuple is also accepted as a choice in
 * the search.
 */
export type SkillGroupId = (typeof all)[number]['group']['id']

export const SkillCatalogueGroups: readonly (SkillCatalogueGroup & { readonly id: SkillGroupId })[] = Object.freeze(
  all.map(({ group }) => group),
)
/**
 * The freeze covers the list, not the entries in it.
 */
export const BuiltInSkillCatalogue: readonly SkillCatalogEntry[] = Object.freeze(all.flatMap(({ entries }) => entries))

const plain = (text: string): string => text.toLocaleLowerCase('zh-CN')

export function matchesSkillQuery(skill: SkillCatalogEntry, query: string): boolean {
  const { id, nameZh, displayName, category, taglineZh, tags } = skill
  // The query has to occur as one piece, spaces inside it included; it is not split into words. A
  // blank one is trimmed to nothing, which every text includes, so it finds all skills.
  return plain([id, nameZh, displayName, category, taglineZh, ...tags].join(' ')).includes(plain(query.trim()))
}

/** The groups that have something to show, each with its skills. */
export const findSkills = (query: string, chosen: SkillGroupId | 'all') =>
  SkillCatalogueGroups.filter(({ id }) => chosen === 'all' || id === chosen)
    .map(({ id, nameZh }) => ({
      id,
      nameZh,
      skills: BuiltInSkillCatalogue.filter((skill) => skill.groupId === id && matchesSkillQuery(skill, query)),
    }))
    .filter(({ skills }) => skills.length > 0)
