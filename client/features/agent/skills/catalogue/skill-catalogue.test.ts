/*
 * Pins down the real skill catalogue and its search, not fixtures: the order and number of ids,
 * which skills count as running, how long their texts may be, and what a query finds. Adding,
 * moving or rewording a skill can therefore fail here, and the expected values then have to change
 * along with it.
 */
import { expect, it, test } from 'vitest'
import { BuiltInSkillCatalogue, findSkills, SkillCatalogueGroups } from './skill-catalogue.ts'

const idsOf = (query: string, group: Parameters<typeof findSkills>[1] = 'all') =>
  findSkills(query, group).flatMap(({ skills }) => skills.map(({ id }) => id))
const all = BuiltInSkillCatalogue.map(({ id }) => id)

it('lists each skill once, and runs only those that the service knows', () => {
  expect(SkillCatalogueGroups.flatMap(({ skillIds }) => skillIds)).toEqual(all)
  // A set as large as the list shows that no id occurs twice. The comparison above would not
  // notice a pair that stands in both lists.
  expect([all.length, new Set(all).size, SkillCatalogueGroups.length]).toEqual([23, 23, 5])
  for (const { relatedSkillIds } of BuiltInSkillCatalogue)
    expect(all).toEqual(expect.arrayContaining([...relatedSkillIds]))
  const running = BuiltInSkillCatalogue.filter(({ runtimeStatus }) => runtimeStatus === 'reviewed')
  expect(running.map(({ id, runtimeActivationPolicy }) => [id, runtimeActivationPolicy])).toEqual([
    ['accounting-invoice-bank-reconciliation', 'suggest'],
    ['tax-filing-generic', 'explicit'],
    ['litigation-case-intake', 'suggest'],
  ])
})

test.each([
  ['taglineZh', 15, 54],
  ['description', 90, 406],
  ['boundaryZh', 23, 99],
  ['outcomeZh', 16, 64],
] as const)('%s fits where it is shown', (text, least, most) => {
  // Both bounds are themselves allowed, and length counts UTF-16 units, so a Chinese character of
  // everyday use counts as one, like a Latin letter.
  const misfits = BuiltInSkillCatalogue.filter((skill) => skill[text].length < least || skill[text].length > most)
  // Comparing the texts, not their number, makes a failure print each misfit with its length.
  expect(misfits.map((skill) => `${skill[text].length} ${skill[text]}`)).toEqual([])
})

test.each([
  ['  ', all],
  [' CAC ', ['cac-algorithm-filing']],
  ['软著', ['china-software-copyright-filing']],
  // Found across the end of the id and the beginning of the name.
  ['filing 算法', ['cac-algorithm-filing']],
  // Found in the limits alone.
  ['倒挤', []],
])('finds by names and keywords: "%s"', (query, found) => expect(idsOf(query)).toEqual(found))

it('searches within the chosen group', () => {
  expect(idsOf('', 'content-and-growth')).toEqual(['open-seo-integration', 'zelm-docs-site-builder'])
  expect(idsOf('CAC', 'content-and-growth')).toEqual([])
})
