/*
 * Builds the catalogue of litigation playbooks from short rows, so that a row states just what
 * sets it apart. A row passes through filled, which expands the trigger words, tool names and
 * conduct, and then through the define functions of the manifest module, which add the fixed
 * fields and freeze the result. A playbook and its skills get the same stage from one call of
 * playbook. Everything is built once, when the module loads, and the tests hold the rows to rules
 * that the types do not express.
 */
import {
  defineLitigationPlaybook,
  defineLitigationSkill,
  type LitigationStage,
  type SkillManifest,
} from './skill-manifest.ts'

/**
 * Names without their "litigation." prefix, which filled puts in front. The prefixed names are
 * also keys of SkillContextLabels, so a new tool needs a label there; the compiler does not ask
 * for one.
 */
type Tool = 'case.context' | 'evidence.propose_index' | 'sources.list_pins' | 'court_receipts.record' | 'tasks.propose'

/**
 * What a row has to state itself. The names "when" and "tools" are shorthand of this module and do
 * not reach the manifest.
 */
interface Described {
  id: string
  title: string
  description: string
  /** Trigger words, parted by blanks. */
  when: string
  /**
   * For a playbook this list has to contain case.context and each tool that its skills name. The
   * tests check that, not the type: a tool added to a skill must be added to its playbook too.
   */
  tools: Tool[]
}

/**
 * Plan and confirmation belong together with readOnly false; the tests demand both of any skill
 * that is not read-only. The "as const" keeps 'draft' a literal, since a plain string would not
 * fit the riskLevel of a manifest.
 */
const writing = { riskLevel: 'draft', readOnly: false, requiresActionPlan: true, requiresConfirmation: true } as const
/**
 * Also at risk level draft, but read-only, and therefore without plan or confirmation.
 */
const telling = { riskLevel: 'draft', readOnly: true, requiresActionPlan: false, requiresConfirmation: false } as const
/**
 * Differs from telling in the risk level alone. The override has to follow the spread, or 'draft'
 * would win.
 */
const reading = { ...telling, riskLevel: 'read' } as const
/**
 * A row picks one of these sets as a whole, so the four flags cannot be mixed freely from row to
 * row.
 */
type Conduct = typeof writing | typeof telling | typeof reading

/**
 * Without "does" a row counts as writing, the strictest of the three. Forgetting it therefore asks
 * for one confirmation too many, not one too few.
 */
type Row = Described & { does?: Conduct }

/**
 * Takes when, tools and does out of the row, so that the rest can be spread straight into the
 * manifest. For example, when '事实 摘要 材料' becomes three trigger words, and the tool case.context
 * becomes the capability litigation.case.context. The split is on single blanks: two in a row, or
 * one at an end, would leave an empty trigger word. The arrays are new for each row, so freezing
 * one manifest does not touch another.
 */
const filled = ({ when, tools, does = writing, ...row }: Row, stage: LitigationStage) => ({
  ...row,
  ...does,
  whenToUse: when.split(' '),
  workflowStages: [stage],
  requiredCapabilities: tools.map((name) => `litigation.${name}`),
})

/**
 * The skills are defined, and so frozen, before the playbook that holds them. This order matters
 * because freezing the playbook reaches its skills array but not the manifests inside it.
 */
const playbook = (stage: LitigationStage, row: Row, skills: Row[]): SkillManifest =>
  defineLitigationPlaybook({
    ...filled(row, stage),
    skills: skills.map((skill) => defineLitigationSkill(filled(skill, stage))),
  })

/** One for each stage of a case. No screen or tool has cases, so all of them are for the catalogue only. */
export const LitigationPlaybooks: readonly SkillManifest[] = Object.freeze([
  playbook(
    'intake',
    {
      id: 'litigation-intake',
      title: '收案与事实梳理',
      description: '建立案件基本事实、当事人、争议类型和待补资料清单。',
      when: '收案 事实 当事人 材料 咨询',
      tools: ['case.context'],
      does: telling,
    },
    [
      {
        id: 'case-intake-brief',
        title: '案件事实摘要',
        description: '把用户提供的事实整理成可核对的案件摘要。',
        when: '事实 摘要 材料',
        tools: ['case.context'],
        does: telling,
      },
    ],
  ),
  playbook(
    'preparation',
    {
      id: 'litigation-preparation',
      title: '起诉准备与证据组织',
      description: '围绕起诉或应诉准备事实要件、证据目录、法规依据和文书草稿。',
      when: '起诉 准备 证据 文书 立案',
      tools: ['case.context', 'evidence.propose_index', 'sources.list_pins'],
    },
    [
      {
        id: 'claim-element-analysis',
        title: '请求权与抗辩要件分析',
        description: '按争议事项拆分要件、争点和证据缺口。',
        when: '请求权 抗辩 争点 要件',
        tools: ['case.context'],
        does: reading,
      },
      {
        id: 'evidence-index-draft',
        title: '证据目录草拟',
        description: '生成待人工核对的证据目录和证明目的。',
        when: '证据 目录 证明目的',
        tools: ['evidence.propose_index'],
      },
      {
        id: 'legal-source-check',
        title: '法规来源核验',
        description: '检索并固定待核验的官方法规来源。',
        when: '法规 来源 核验',
        tools: ['sources.list_pins'],
        does: reading,
      },
    ],
  ),
  playbook(
    'filed',
    {
      id: 'litigation-filing',
      title: '立案与提交材料核对',
      description: '核对立案材料、法院回执和缺件，不代替用户操作法院门户。',
      when: '立案 提交 回执 法院',
      tools: ['case.context', 'court_receipts.record'],
    },
    [
      {
        id: 'filing-material-check',
        title: '立案材料核对',
        description: '根据案件状态检查材料和人工记录的法院回执。',
        when: '立案 材料 回执',
        tools: ['court_receipts.record'],
      },
    ],
  ),
  playbook(
    'response',
    {
      id: 'litigation-response',
      title: '应诉与答辩准备',
      description: '整理送达信息、答辩方向、反请求线索和证据反驳关系。',
      when: '应诉 答辩 反诉 送达',
      tools: ['case.context', 'evidence.propose_index'],
    },
    [
      {
        id: 'defence-brief',
        title: '答辩提纲',
        description: '按争点生成待核对的答辩提纲。',
        when: '答辩 争点 提纲',
        tools: ['case.context'],
      },
    ],
  ),
  playbook(
    'hearing',
    {
      id: 'litigation-hearing',
      title: '审理与庭审准备',
      description: '整理庭审时间轴、争点、举证质证和庭审提纲。',
      when: '审理 庭审 开庭 质证 举证 时间轴',
      tools: ['case.context', 'tasks.propose'],
    },
    [
      {
        id: 'hearing-outline',
        title: '庭审提纲',
        description: '将案件争点、证据和待确认事项组织为庭审清单。',
        when: '庭审 争点 清单',
        tools: ['tasks.propose'],
      },
    ],
  ),
  playbook(
    'judgment',
    {
      id: 'litigation-judgment',
      title: '裁判与结果评估',
      description: '记录裁判或和解结果，整理履行义务、风险和后续期限线索。',
      when: '裁判 判决 调解 和解 上诉',
      tools: ['case.context', 'court_receipts.record'],
    },
    [
      {
        id: 'judgment-result-brief',
        title: '裁判结果摘要',
        description: '从人工录入的结果中整理履行与后续事项。',
        when: '裁判 结果 履行',
        tools: ['court_receipts.record'],
      },
    ],
  ),
  playbook(
    'enforcement',
    {
      id: 'litigation-enforcement',
      title: '执行准备与跟踪',
      description: '整理执行材料、已知财产线索、执行回执和人工跟进任务。',
      when: '执行 执行申请 财产线索 履行',
      tools: ['case.context', 'evidence.propose_index', 'court_receipts.record'],
    },
    [
      {
        id: 'enforcement-material-check',
        title: '执行材料核对',
        description: '核对执行阶段材料与人工回执，不自动提交执行申请。',
        when: '执行 材料 回执',
        tools: ['evidence.propose_index', 'court_receipts.record'],
      },
    ],
  ),
  playbook(
    'archived',
    {
      id: 'litigation-archive',
      title: '结案与归档复盘',
      description: '检查案件资料完整性，生成归档清单和可复用的风险复盘。',
      when: '归档 结案 复盘 资料完整',
      tools: ['case.context'],
    },
    [
      {
        id: 'case-archive-check',
        title: '归档完整性检查',
        description: '检查案件、证据、文书、来源和回执是否齐全。',
        when: '归档 完整性 复盘',
        tools: ['case.context'],
      },
    ],
  ),
])
