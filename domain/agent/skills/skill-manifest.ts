/**
 * Describes what a skill manifest holds and gives the functions that make one. Each of them
 * spreads the caller's fields first and the fixed ones after, so a fixed field wins even if the
 * caller smuggles in another value. The result then goes through frozen, because manifests are
 * shared by everyone who imports them. A playbook is a litigation skill with skills of its own,
 * and is built on top of defineLitigationSkill.
 */
type Role = 'owner' | 'admin' | 'member' | 'viewer'
export type SkillContext = 'workspace_business' | 'financial_evidence' | 'tax_authority' | 'legal_case'

/**
 * The order counts: the tests expect the playbooks to follow it, one for each stage. The freeze
 * holds at run time, where "as const" has no effect.
 */
export const LitigationStages = Object.freeze([
  'intake',
  'preparation',
  'filed',
  'response',
  'hearing',
  'judgment',
  'enforcement',
  'archived',
] as const)
export type LitigationStage = (typeof LitigationStages)[number]

/** A body of professional instructions that the agent can be given for a task. It grants nothing. */
export interface SkillManifest {
  readonly id: string
  readonly version: string
  readonly title: string
  readonly description: string
  /** Words of requests to which it applies. */
  readonly whenToUse: readonly string[]
  readonly domains: readonly string[]
  readonly intents: readonly string[]
  readonly workflowStages: readonly LitigationStage[]
  readonly jurisdictions: readonly string[]
  readonly roles: readonly Role[]
  /** As the page catalogue names them. */
  readonly pageRoutes: readonly string[]
  readonly requiredContext: readonly SkillContext[]
  /** The tools that it works with. */
  readonly requiredCapabilities: readonly string[]
  readonly riskLevel: 'read' | 'draft'
  readonly activationPolicy: 'suggest' | 'explicit' | 'disabled'
  /** Where its instructions stand, and what they refer to. */
  readonly instructionRef?: string
  readonly resourceRefs: readonly string[]
  readonly toolNamespaces: readonly string[]
  readonly dependencySkillIds: readonly string[]
  readonly conflictSkillIds: readonly string[]
  readonly readOnly: boolean
  readonly requiresActionPlan: boolean
  readonly requiresConfirmation: boolean
  readonly runtimeStatus: 'runtime_ready' | 'catalog_only'
  readonly trust: 'reviewed'
  readonly kind: 'atomic' | 'composable'
  readonly loadMode?: 'on_demand'
  readonly autoActivationEvalPassed: boolean
  /** Of a playbook, in their order. */
  readonly skills?: readonly SkillManifest[]
}

/**
 * Freezes the record itself, not a copy, together with the arrays directly in it. It goes no
 * deeper, so objects inside an array must be frozen already, as the skills of a playbook are. An
 * array that the caller passed in is frozen for the caller too.
 */
export function frozen<T extends object>(record: T): Readonly<T> {
  for (const value of Object.values(record)) if (Array.isArray(value)) Object.freeze(value)
  return Object.freeze(record)
}

/**
 * What a workspace skill may not state for itself; defineWorkspaceSkill sets these four.
 */
type Fixed = 'runtimeStatus' | 'trust' | 'kind' | 'autoActivationEvalPassed'

export const defineWorkspaceSkill = (skill: Omit<SkillManifest, Fixed>): SkillManifest =>
  frozen({
    ...skill,
    runtimeStatus: 'runtime_ready',
    trust: 'reviewed',
    kind: 'atomic',
    autoActivationEvalPassed: false,
  })

/**
 * The fields in which litigation skills may differ from each other.
 */
type LitigationSkill = Pick<
  SkillManifest,
  | 'id'
  | 'title'
  | 'description'
  | 'whenToUse'
  | 'workflowStages'
  | 'requiredCapabilities'
  | 'riskLevel'
  | 'readOnly'
  | 'requiresActionPlan'
  | 'requiresConfirmation'
>

/**
 * Activation is disabled and the status catalog_only for all of them. The intents are a copy of
 * the trigger words, so that the two fields do not share one array.
 */
export const defineLitigationSkill = (skill: LitigationSkill): SkillManifest =>
  frozen({
    ...skill,
    version: '1.0.0',
    domains: ['litigation'],
    intents: [...skill.whenToUse],
    jurisdictions: ['CN'],
    roles: ['owner', 'admin', 'member', 'viewer'],
    pageRoutes: ['litigation'],
    requiredContext: ['legal_case'],
    activationPolicy: 'disabled',
    runtimeStatus: 'catalog_only',
    resourceRefs: [],
    toolNamespaces: ['litigation'],
    dependencySkillIds: [],
    conflictSkillIds: [],
    trust: 'reviewed',
    kind: 'atomic',
    autoActivationEvalPassed: false,
  })

/**
 * The skills field passes through defineLitigationSkill with the spread. Spreading its frozen
 * result gives a new, open object, which is why frozen is called once more; kind has to come last
 * to replace 'atomic'.
 */
export const defineLitigationPlaybook = (
  playbook: LitigationSkill & Required<Pick<SkillManifest, 'skills'>>,
): SkillManifest => frozen({ ...defineLitigationSkill(playbook), loadMode: 'on_demand', kind: 'composable' })
