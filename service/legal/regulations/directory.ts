/*
 * Plain data: the official pages to start from, each with its publishing body and the categories
 * its articles are filed under.
 */
import type { ComplianceCategory } from '#domain/legal/questions/catalogues.ts'

interface Listed {
  name: string
  owner: string
  /**
   * Must be the page that lists the articles. When a source is checked, its address also sets the
   * one host that may be fetched from, so articles hosted elsewhere can't be read.
   */
  url: string
  categories: readonly ComplianceCategory[]
}

/** Official pages that come with the product, each by the address of its list of articles. */
export const officialDirectory: readonly Listed[] = [
  {
    name: '税务规范性文件',
    owner: '国家税务总局',
    url: 'https://fgk.chinatax.gov.cn/zcfgk/c100012/listflfg_fg.html',
    categories: ['tax'],
  },
  {
    name: '最新政策',
    owner: '中国政府网',
    url: 'https://www.gov.cn/zhengce/',
    categories: ['tax', 'labor', 'corporate'],
  },
  {
    name: '法律发布',
    owner: '全国人大常委会办公厅',
    url: 'https://www.npc.gov.cn/npc/c2/c30834/',
    categories: ['contract', 'corporate'],
  },
  {
    name: '会计司政策发布',
    owner: '财政部',
    url: 'https://kjs.mof.gov.cn/zhengcefabu/',
    categories: ['accounting'],
  },
  {
    name: '劳动关系规范性文件',
    owner: '人力资源和社会保障部',
    url: 'https://www.mohrss.gov.cn/xxgk2020/fdzdgknr/zcfg/gfxwj/ldgx/',
    categories: ['labor', 'talent'],
  },
  {
    name: '政策法规',
    owner: '国家市场监督管理总局',
    url: 'https://www.samr.gov.cn/',
    categories: ['license', 'corporate'],
  },
]
