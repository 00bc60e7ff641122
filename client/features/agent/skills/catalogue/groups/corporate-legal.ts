/*
 * Describes the skills for company law and qualifications as plain data and lets skillGroup turn
 * them into a group and its entries. What each skill covers and what stays with the person is
 * written here; whether it runs is looked up by id.
 */
import { skillGroup } from '../entry.ts'

/**
 * Neither entry names an activation policy, so it is null unless a manifest with the same id
 * supplies one. The related ids are plain strings that the compiler does not check, and they may
 * point outside this group, as "mps-app-filing" does; renaming a skill means searching for its id
 * elsewhere.
 */
export const corporateLegal = skillGroup('corporate-legal-and-qualification', '公司法务与资质', [
  {
    id: 'china-software-copyright-filing',
    nameZh: '软件著作权登记',
    displayName: 'China Software Copyright Filing',
    category: 'Qualification / IP',
    taglineZh: '从源代码和权属资料整理申请表与说明书。',
    description:
      'Prepares the registration of a software copyright in mainland China: the details of the application form, the manual and the pages of source code, all taken from the program and from papers on its ownership.',
    tags: ['软著', '著作权', '登记', '资质', 'IP'],
    boundaryZh: '不编造权属、完成日期或登记号。Zelmora 不连接登记系统；实名认证、签字盖章、提交和缴费由您完成。',
    outcomeZh: '一套登记材料草稿，含申请表内容、说明书和源代码页。',
    hostRequirements: ['Zelmora 工作区', '源码与权属证据'],
    permissions: ['read-workspace-source-evidence', 'write-draft-actions'],
    verificationScope: 'source and boundary review',
    lastVerifiedAt: '2026-09-28',
    relatedSkillIds: ['cac-algorithm-filing', 'mps-app-filing'],
  },
  {
    id: 'prc-company-charter',
    nameZh: '公司章程（有限责任公司）',
    displayName: 'PRC Company Charter',
    category: 'Corporate legal',
    taglineZh: '按登记信息起草公司章程，排成可签署的文件。',
    description:
      'Drafts the articles of association of a limited liability company under the Company Law of the PRC, also for a single shareholder, from the details of its registration, and typesets them with LaTeX.',
    tags: ['公司章程', '公司法', '设立登记', 'LaTeX', '法务', '一人有限责任公司', '审计委员会'],
    boundaryZh: '不编造股东或出资信息。出资、表决和治理安排由股东决定，签字盖章和登记由您办理，必要时请律师审阅。',
    outcomeZh: '一份与登记信息一致、可以打印签署的公司章程。',
    hostRequirements: ['Zelmora 工作区', 'xelatex 编译环境', '公司登记页面信息'],
    permissions: ['read-workspace-company-facts', 'write-draft-actions'],
    verificationScope: 'source and boundary review; merged from two skills',
    lastVerifiedAt: '2026-09-28',
    relatedSkillIds: ['china-software-copyright-filing'],
  },
])
