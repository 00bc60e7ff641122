/*
 * Works out how each skill stands for one member, and which skills suit a request. `skillsFor`
 * reads the company and the person's preferences, then has `availabilityOf` judge every manifest.
 * `recommended` takes the resulting entries and needs no database; it drops, ranks and explains
 * them. Both should be given the same route key, since one judges the context by it and the other
 * the rank.
 */
import { eq } from 'drizzle-orm'
import type { SkillContext, SkillManifest } from '#domain/agent/skills/skill-manifest.ts'
import type { SkillPreference, SkillRecommendation, SkillRuntimeEntry } from '#domain/agent/skills/skills.ts'
import { WorkspaceSkillManifests } from '#domain/agent/skills/workspace-skills.ts'
import { authorityOf } from '#domain/tax/corrections/authority.ts'
import type { Member } from '../../core/access/access.ts'
import type { Db } from '../../core/database/database.ts'
import { workspaces } from '../../core/tables.ts'
import { skillPreferences } from '../tables.ts'
import { mayUse, type Toolbox } from '../tool.ts'

interface Situation {
  toolbox: Toolbox
  member: Member
  userId: string
  /** Of the page in front; where nobody says, it is the assistant's own. */
  routeKey?: string | undefined
}

/** All skills, as they stand for this member in this situation. */
export async function skillsFor(db: Db, { userId, ...situation }: Situation): Promise<SkillRuntimeEntry[]> {
  const [company] = await db
    .select({
      profile: workspaces.jurisdictionProfile,
      taxAuthority: workspaces.taxAuthority,
      taxLocation: workspaces.taxLocation,
    })
    .from(workspaces)
  const rows = await db.select().from(skillPreferences).where(eq(skillPreferences.userId, userId))
  const wishes = new Map(rows.map(({ skillId, pinned, disabled }) => [skillId, { pinned, disabled }]))
  const known = {
    jurisdiction: company?.profile.jurisdiction ?? '',
    hasAuthority: !!company && authorityOf(company) !== '',
    ...situation,
  }
  return WorkspaceSkillManifests.map((skill) => {
    const preference = wishes.get(skill.id)
    return { skill, ...(preference && { preference }), availability: availabilityOf(skill, known, preference) }
  })
}

interface Known extends Omit<Situation, 'userId'> {
  jurisdiction: string
  hasAuthority: boolean
}

/**
 * Manifests know four roles. Any other, such as `finance_specialist`, counts as `member`.
 */
const hasRole = ({ roles }: SkillManifest, { role }: Member): boolean =>
  roles.includes(role === 'owner' || role === 'admin' || role === 'viewer' ? role : 'member')

const isOnOwnPage = ({ pageRoutes }: SkillManifest, routeKey = 'agent'): boolean => pageRoutes.includes(routeKey)

/**
 * The first state that applies wins: `disabled`, `catalog_only`, `needs_authorization`,
 * `needs_context`, `available`. A member who lacks both a right and the page gets
 * `needs_authorization`, but `missingContext` still names the page's evidence.
 */
function availabilityOf(
  skill: SkillManifest,
  { toolbox, member, routeKey, jurisdiction, hasAuthority }: Known,
  preference?: SkillPreference,
): SkillRuntimeEntry['availability'] {
  // The name stays beside the tool, so that a missing one can be reported by name.
  const tools = skill.requiredCapabilities.map((name) => ({ name, tool: toolbox.tools.get(name) }))
  // No administrator can grant what the product doesn't have.
  const isListedOnly = tools.some(({ tool }) => !tool) || !skill.jurisdictions.includes(jurisdiction)
  if (preference?.disabled || isListedOnly) {
    return { state: preference?.disabled ? 'disabled' : 'catalog_only', missingContext: [], missingCapabilities: [] }
  }
  // The type asks for an entry for each `SkillContext`, so a new kind doesn't compile until it is
  // decided here.
  const isAtHand: Record<SkillContext, boolean> = {
    workspace_business: true,
    financial_evidence: isOnOwnPage(skill, routeKey),
    tax_authority: hasAuthority,
    legal_case: isOnOwnPage(skill, routeKey),
  }
  const missingContext = skill.requiredContext.filter((context) => !isAtHand[context])
  // Each tool exists by now, so a name is listed only because the member may not use it.
  const missingCapabilities = tools.flatMap(({ name, tool }) => (tool && mayUse(member, tool) ? [] : [name]))
  // An unsuitable role denies too, and then `missingCapabilities` may be empty.
  const isDenied = missingCapabilities.length > 0 || !hasRole(skill, member)
  const state = isDenied ? 'needs_authorization' : missingContext.length > 0 ? 'needs_context' : 'available'
  return { state, missingContext, missingCapabilities }
}

/** Those that a request speaks of, in the order in which it does so most; what can't be used here isn't offered. */
export function recommended(
  entries: readonly SkillRuntimeEntry[],
  goal: string,
  routeKey?: string,
): SkillRecommendation[] {
  // Full-width letters and capitals are levelled in the request only. The words in `whenToUse` are
  // compared as they are, so they have to be written in lower case and normal width.
  const text = goal.normalize('NFKC').toLowerCase()
  return entries
    .filter(({ availability: { state } }) => state !== 'catalog_only' && state !== 'disabled')
    .map((entry) => {
      const { skill, preference } = entry
      const words = skill.whenToUse.filter((word) => text.includes(word))
      // Without this check a missing route key would count as the page `agent`.
      const isHere = routeKey !== undefined && isOnOwnPage(skill, routeKey)
      const isPinned = preference?.pinned === true
      const reasons = [
        ...(words.length > 0 ? [`提到${words.join('、')}`] : []),
        ...(isHere ? ['适合当前页面'] : []),
        ...(isPinned ? ['常用'] : []),
      ]
      // A word counts 4, the page 2 and a pin 1, so two words alone (8) come before one word with
      // page and pin (7). Page and pin without a word don't suffice. Equal ranks keep the order of
      // the manifests, as the sort is stable.
      return {
        entry: { ...entry, reasons },
        isFitting: words.length > 0,
        rank: words.length * 4 + +isHere * 2 + +isPinned,
      }
    })
    .filter(({ isFitting }) => isFitting)
    .sort((one, other) => other.rank - one.rank)
    .map(({ entry }) => entry)
}
