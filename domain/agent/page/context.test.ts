/*
 * Checks how loose profiles are read, which slots and skills an envelope enables, how open pages
 * are ordered and to which site a company belongs. The cases run on plain values without shared
 * state that changes, so their order doesn't matter.
 */
import { expect, it } from 'vitest'
import { agentSiteKey } from '../site.ts'
import {
  type AgentContextProfile,
  buildContextEnvelope,
  type ContextSlot,
  DefaultContextProfile,
  normalizeContextProfile,
  withAgentSource,
  withContextSlot,
} from './context-profile.ts'
import { buildPageContextSet, type PageDescriptor, pageContextsActiveFirst, withPageContext } from './page-context.ts'

const skill = (id: string, source = 'cloud') => ({ id, source })

// `toMatchObject` ignores further keys of an object but compares the length of a list. The last
// row thus proves that the repeated id, the local skill and the one without an id are gone.
it.each([
  [undefined, DefaultContextProfile],
  [{ source: 'LOCAL' }, { source: 'cloud' }],
  [
    { slots: { page: 'sometimes', documents: 'always', other: 'off' } },
    { slots: { ...DefaultContextProfile.slots, documents: 'always' } },
  ],
  [{ maxTokens: 1500.7 }, { maxTokens: 1500 }],
  [
    { skills: [skill('a'), { ...skill('a'), version: '2' }, skill('b', 'local'), { source: 'cloud' }] },
    { skills: [skill('a')] },
  ],
])('the profile %j reads as %j', (given, profile) => expect(normalizeContextProfile(given)).toMatchObject(profile))

it('knows no budget of nothing, and drops the skills of the other place', () => {
  // Absence needs a check of its own, as `toMatchObject` would let an additional key pass.
  expect(normalizeContextProfile({ maxTokens: 0 })).not.toHaveProperty('maxTokens')
  const chosen = normalizeContextProfile({ skills: [skill('a')] })
  expect(withAgentSource(chosen, 'local')).toMatchObject({ source: 'local', skills: [] })
})

it('enables what is always on, and what a question needs unless it is off', () => {
  // `legal_case` is off by default and has to be raised to 'on_demand' before a question can get
  // it.
  const profile = withContextSlot(withContextSlot(DefaultContextProfile, 'page', 'always'), 'legal_case', 'on_demand')
  const enabled = (needed: ContextSlot[], by: AgentContextProfile = profile) => {
    const { enabled_slots, reason } = buildContextEnvelope(by, needed)
    return [enabled_slots, reason]
  }
  // `page` comes first although it was asked for last, because slots that are always on lead the
  // list. It also appears once, though it is both always on and required.
  expect(enabled(['legal_case', 'page'])).toEqual([['page', 'legal_case'], 'action_required'])
  expect(enabled([])).toEqual([['page'], 'user_selected'])
  // `workspace_business` is still off, so it isn't enabled, yet the reason says that something was
  // required.
  expect(enabled(['workspace_business'])).toEqual([['page'], 'action_required'])
  const withSkill = { ...profile, skills: [{ id: 'a', source: 'cloud' as const }] }
  expect(buildContextEnvelope(withSkill).skills).toHaveLength(1)
  expect(buildContextEnvelope(withContextSlot(withSkill, 'skill_metadata', 'off')).skills).toEqual([])
})

it('tells of each open page once, the one in front first', () => {
  const page = (tabId: string | undefined, title: string, pathname = '/x'): PageDescriptor => ({
    routeKey: 'generic',
    kind: 'read_only',
    ...(tabId && { tabId }),
    title,
    pathname,
    capabilities: [],
    actions: [],
    followCurrentTab: true,
  })
  const titles = (pages: PageDescriptor[]) => pages.map(({ title }) => title)
  // Tab '1' is told twice: 'new' replaces 'old' but keeps its first place. 'bare' has no tab and
  // is known by its path.
  const set = buildPageContextSet(
    [page('1', 'old'), page('2', 'second'), page('1', 'new'), page(undefined, 'bare')],
    '2',
  )
  expect(titles(set.pages)).toEqual(['new', 'second', 'bare'])
  expect(titles(pageContextsActiveFirst(set))).toEqual(['second', 'new', 'bare'])
  expect(titles(pageContextsActiveFirst({ ...set, activeTabId: null }))).toEqual(['new', 'second', 'bare'])
  // Unlike building the set, adding a page moves it to the end, even if its tab was there before.
  expect(titles(withPageContext(set, page('1', 'newest')).pages)).toEqual(['second', 'bare', 'newest'])
})

// 'HK' outweighs the host, whereas 'SG' leaves the decision to the host. With neither to go by,
// the site is 'cn'.
it.each([
  ['HK', 'us.example.com', 'hk'],
  [undefined, 'ao.example.com', 'mo'],
  [undefined, 'app.example.com', 'cn'],
  [undefined, '', 'cn'],
  ['SG', 'us.example.com', 'us'],
])('a company in %s at %s belongs to the site %s', (jurisdiction, host, site) => {
  expect(agentSiteKey(jurisdiction, host)).toBe(site)
})
