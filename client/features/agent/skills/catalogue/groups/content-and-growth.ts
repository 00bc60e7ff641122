/*
 * Describes the skills for content and growth as plain data and passes them to skillGroup, which
 * returns the group and its finished entries. The texts are written by hand, while the runtime
 * state, group id and source path are filled in there.
 */
import { skillGroup } from '../entry.ts'

/**
 * The order here is the order of the group's skillIds and entries. An id must match the service's
 * manifest exactly for its skill to count as run. The "disabled" policy of the second entry holds
 * only while no manifest has its id, since a manifest brings its own policy. The id also gives the
 * source path, such as ".agents/skills/open-seo-integration/SKILL.md".
 */
export const contentAndGrowth = skillGroup('content-and-growth', '内容与增长交付', [
  {
    id: 'open-seo-integration',
    nameZh: 'OpenSEO 集成',
    displayName: 'OpenSEO Integration',
    category: 'SEO / Webmaster operations',
    taglineZh: '研究关键词、检查公开站点，并把改进整理成待办。',
    description:
      'Describes how keywords are researched and public sites are checked with OpenSEO, an outside tool that has to be set up separately, and how its findings become tasks in the order of their worth.',
    tags: ['OpenSEO', 'MCP', '关键词研究', '站点审计', '搜索控制台'],
    boundaryZh: '只读取公开站点和 SEO 数据，不接触账簿。OpenSEO 须另行部署；搜索控制台授权、站点修改和发布由您决定。',
    outcomeZh: '一份关键词与站点检查报告，附按价值排列的待办。',
    hostRequirements: ['Zelmora 工作区', 'OpenSEO MCP 或自托管 MCP', '公开站点生产访问'],
    permissions: ['read-public-seo-data', 'write-local-seo-task-artifacts'],
    verificationScope: 'MCP endpoint, repository boundaries, public host scope and SEO release contract',
    lastVerifiedAt: '2026-09-12',
    relatedSkillIds: ['zelm-docs-site-builder', 'source-command-ship', 'source-command-test'],
  },
  {
    id: 'zelm-docs-site-builder',
    nameZh: 'Zelmora 帮助中心构建',
    displayName: 'Zelmora Help Center Builder',
    category: 'Content / Publishing',
    taglineZh: '编写帮助文章并生成站点，附上最新的界面截图。',
    description:
      'For those who write the help centre of Zelmora: turns articles into static pages, renews their pictures and checks links and layout before the site is published.',
    tags: ['帮助中心', '静态站点', '文档', '截图'],
    boundaryZh: '供 Zelmora 编写帮助使用，只写产品已有的功能，截图不含真实客户资料。文章内容和是否发布由负责人确认。',
    outcomeZh: '一套可以发布的静态帮助页面，附链接和版式检查结果。',
    hostRequirements: ['Zelmora 仓库', '静态站点构建和视觉 QA 工具链'],
    permissions: ['read-write-docs-site', 'run-docs-build-and-qa'],
    runtimeActivationPolicy: 'disabled',
    verificationScope: 'source and docs-site policy review',
    lastVerifiedAt: '2026-09-08',
    relatedSkillIds: ['open-seo-integration', 'source-command-ship'],
  },
])
