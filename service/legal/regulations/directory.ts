import type { ComplianceCategory } from '#domain/legal/questions/catalogues.ts'

interface Listed {
  name: string
  owner: string
  url: string
  categories: readonly ComplianceCategory[]
}

/**
 * Official pages that come with the product. None has been read by machine yet, so none claims that it can be: a page
 * becomes a source that is fetched once somebody has accepted its address.
 */
export const officialDirectory: readonly Listed[] = [
  { name: '税收政策库', owner: '国家税务总局', url: 'https://fgk.chinatax.gov.cn/', categories: ['tax'] },
  {
    name: '政策文件库',
    owner: '中国政府网',
    url: 'https://www.gov.cn/zhengce/',
    categories: ['tax', 'labor', 'corporate'],
  },
  {
    name: '国家法律法规数据库',
    owner: '全国人大常委会办公厅',
    url: 'https://flk.npc.gov.cn/',
    categories: ['contract', 'corporate'],
  },
  { name: '会计司', owner: '财政部', url: 'https://kjs.mof.gov.cn/', categories: ['accounting'] },
  {
    name: '政策文件',
    owner: '人力资源和社会保障部',
    url: 'https://www.mohrss.gov.cn/',
    categories: ['labor', 'talent'],
  },
  {
    name: '政策法规',
    owner: '国家市场监督管理总局',
    url: 'https://www.samr.gov.cn/',
    categories: ['license', 'corporate'],
  },
]
