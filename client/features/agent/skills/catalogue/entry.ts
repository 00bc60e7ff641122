import { frozen } from '#domain/agent/skills/skill-manifest.ts'
import { WorkspaceSkillManifests } from '#domain/agent/skills/workspace-skills.ts'

/** What people are told of a skill, whether or not the service runs it. */
export interface SkillCatalogEntry {
  readonly id: string
  readonly nameZh: string
  readonly displayName: string
  readonly groupId: string
  readonly category: string
  readonly taglineZh: string
  readonly description: string
  readonly tags: readonly string[]
  /** What it covers, and what stays with the person. */
  readonly boundaryZh: string
  /** The latter in a few words, for the card. */
  readonly yoursZh?: string
  readonly outcomeZh: string
  readonly hostRequirements: readonly string[]
  readonly permissions: readonly string[]
  readonly runtimeStatus: 'reviewed' | 'not-registered'
  readonly runtimeKind: 'atomic' | null
  readonly runtimeVersion: string | null
  readonly runtimeActivationPolicy: 'suggest' | 'explicit' | 'disabled' | null
  readonly verificationStatus: 'candidate'
  readonly verificationScope: string
  readonly lastVerifiedAt: string
  readonly sourcePath: string
  readonly confidence: 'source-backed'
  readonly relatedSkillIds: readonly string[]
}

export interface SkillCatalogueGroup {
  readonly id: string
  readonly nameZh: string
  readonly skillIds: readonly string[]
}

type Runtime = 'runtimeStatus' | 'runtimeKind' | 'runtimeVersion' | 'runtimeActivationPolicy'
type Derived = Runtime | 'groupId' | 'verificationStatus' | 'sourcePath' | 'confidence'
type Written = Omit<SkillCatalogEntry, Derived> & Partial<Pick<SkillCatalogEntry, 'runtimeActivationPolicy'>>

/** The service's own list decides which skills run. */
function runtimeOf({ id, runtimeActivationPolicy = null }: Written): Pick<SkillCatalogEntry, Runtime> {
  const manifest = WorkspaceSkillManifests.find((skill) => skill.id === id)
  return manifest
    ? {
        runtimeStatus: 'reviewed',
        runtimeKind: 'atomic',
        runtimeVersion: manifest.version,
        runtimeActivationPolicy: manifest.activationPolicy,
      }
    : { runtimeStatus: 'not-registered', runtimeKind: null, runtimeVersion: null, runtimeActivationPolicy }
}

/** A group with its skills, in the order in which people see them. */
export const skillGroup = <Id extends string>(id: Id, nameZh: string, skills: readonly Written[]) => ({
  group: frozen({ id, nameZh, skillIds: skills.map((skill) => skill.id) }),
  entries: skills.map(
    (skill): SkillCatalogEntry =>
      frozen({
        ...skill,
        ...runtimeOf(skill),
        groupId: id,
        verificationStatus: 'candidate',
        sourcePath: `.agents/skills/${skill.id}/SKILL.md`,
        confidence: 'source-backed',
      }),
  ),
})
