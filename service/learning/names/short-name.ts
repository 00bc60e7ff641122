import { plainName } from '#domain/text.ts'
import { withoutPlace } from '../../regions/index.ts'

/** Where what a company is called ends: at its trade or legal form. These words stand in texts on any business, too. */
const ordinary = [
  '有限|责任|股份|公司|集团|控股|合伙|商行|批发|经营|工作室|事务所|合作社|分行|支行|总部|中心|服务|管理|咨询|顾问',
  '贸易|商贸|商务|商业|百货|超市|便利|零售|电商|进出口|国际|国家|全国|中国|中华|人民|联合|第一|实业|企业|产业|工业|发展|开发|投资',
  '科技|技术|信息|网络|软件|数据|数码|数字|智能|互联|电子|电器|电气|电力|供电|电网|电信|通信|通讯|移动|联通|支付|系统|设备|机械|仪器|模具|自动化',
  '物流|快递|速递|速运|快运|运输|货运|客运|航空|铁路|交通|出行|汽车|租赁|仓储|邮政|供应链|石油|石化|加油|燃气|能源|自来水|水务|水电|环保|环境|新能源',
  '办公|文具|用品|日用|印刷|包装|纸业|图文|广告|传媒|文化|设计|策划|会展|展览|影视|摄影|教育|培训|学校|图书|出版',
  '建筑|建设|建材|工程|装饰|装修|安装|维修|五金|金属|钢铁|材料|化工|塑料|陶瓷|灯饰|家具|家居|家纺|家政|地产|房产|房地产|置业|物业|保洁|清洁|保安|安全|消防',
  '餐饮|食品|饮料|饭店|餐厅|酒店|酒业|宾馆|旅店|旅行|旅游|茶业|粮油|蔬菜|水果|农业|农产|农村|服装|服饰|纺织|鞋业|珠宝|礼品|母婴|生活|体育|健康',
  '医药|医疗|医院|药房|药业|生物|保险|人寿|财产|银行|工商|储蓄|证券|基金|金融|财务|财税|税务|会计|审计|法律|律师|人力|人才|劳务|代理|检测|认证',
  // As Hong Kong and Macau write them.
  '貿易|實業|國際|發展|投資|集團|資訊|網絡|電訊|電子|運輸|速遞|廣告|餐飲|飲食|飯店|建築|裝修|設計|工程|顧問|服務|管理|財務|會計|銀行|保險|醫療|旅遊',
].join('|')
const beginsOrdinarily = new RegExp(`^(?:${ordinary})`)
const beforeTrade = new RegExp(`^.{2,}?(?=${ordinary}|[厂店行馆社]$)`)
/** Banks put down a fee where others put a name. */
const isFee = /[费款息税金项户]$|收入$|支出$/
const foreignForm = /(?:[\s,]+(?:co|pte|pty|company|ltd|limited|inc|incorporated|llc|corp|corporation)\b\.?)+$/i

const words = new Intl.Segmenter('zh', { granularity: 'word' })
const isWord = (text: string): boolean => [...words.segment(text)].length === 1

/** What a text calls these companies. */
export function shortNamesOf(companies: readonly string[], text: string): string[] {
  const plain = plainName(text).toLowerCase()
  return [...new Set(companies.flatMap((company) => shortNameIn(plain, company) ?? []))]
}

/**
 * 星河 of 上海星河贸易有限公司, 京东 of 北京京东世纪贸易有限公司. Its trade isn't part of that: 物流费 and 广告费 say what a text
 * is about.
 */
function shortNameIn(plain: string, company: string): string | undefined {
  const foreign = company.replace(foreignForm, '').trim()
  if (foreign !== company.trim() && foreign.includes(' ')) {
    return plain.includes(plainName(foreign).toLowerCase()) ? foreign : undefined
  }
  const name = withoutPlace(plainName(company).replace(/\([^()]*\)/g, ''))
  if (isFee.test(name) || beginsOrdinarily.test(name)) return undefined
  const [own] = beforeTrade.exec(name) ?? [name]
  for (let length = own.length; length > 1; length--) {
    const beginning = own.slice(0, length)
    if (plain.includes(beginning.toLowerCase()) && (length === own.length || !isWord(beginning))) return beginning
  }
  return undefined
}
