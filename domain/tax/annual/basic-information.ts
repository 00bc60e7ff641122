/*
 * Lists the items of the basic information with their codes, filled in where the facts given
 * answer them and blank elsewhere. The rows come from one block of text, and a small table keyed
 * by code supplies the known values.
 */
import { type Cents, toDecimal } from '../../money.ts'

export interface BasicFacts {
  averageAssets: Cents
  employees: number | null
  industry: string
  accountingStandard: string | null
  /**
   * Undefined leaves item 109 blank, whereas false answers it with 否.
   */
  isSmall: boolean | undefined
}

type BasicRow = [code: string, item: string, value: string | number]

const standardCodes: Readonly<Record<string, string>> = {
  small_business: '200 小企业会计准则',
  enterprise: '110 企业会计准则（一般企业）',
}

/**
 * Dividing cents by 10,000 leaves hundredths of ten thousand yuan, which toDecimal can print as if
 * they were cents. Adding 5000 first rounds halves up: 123,456,789 cents become 12,346 and then
 * 123.46.
 */
const inTenThousands = (amount: Cents): number => Number(toDecimal((amount + 5000n) / 10_000n))

/** What a company has to tell of itself; nobody but its people knows the blank ones. */
export function basicInformation(facts: BasicFacts): BasicRow[] {
  const known: Readonly<Record<string, string | number | null>> = {
    103: inTenThousands(facts.averageAssets),
    104: facts.employees,
    105: facts.industry,
    107: facts.accountingStandard && (standardCodes[facts.accountingStandard] ?? ''),
    109: facts.isSmall === undefined ? '' : facts.isSmall ? '是' : '否',
  }
  // Only null and undefined turn blank here, so a company with 0 employees still shows 0.
  return items.map(([code, item]) => [code, item, known[code] ?? ''])
}

/**
 * Each row is cut at its first space, so a new one needs a space right after its code.
 */
const items = `
101 纳税申报企业类型（填写代码）
102 分支机构就地纳税比例（%）
103 资产总额（填写平均值，单位：万元）
104 从业人数（填写平均值，单位：人）
105 所属国民经济行业（填写代码）
106 从事国家限制或禁止行业
107 适用会计准则或会计制度（填写代码）
108 采用一般企业财务报表格式（2019年版）
109 小型微利企业
110 上市公司
201 从事股权投资业务
202 存在境外关联交易
203-1 选择采用的境外所得抵免方式
203-2 新增境外直接投资信息
204 有限合伙制创业投资企业的法人合伙人
205 创业投资企业
206 技术先进型服务企业类型（填写代码）
207 非营利组织
208 软件、集成电路企业类型（填写代码）
209 集成电路生产项目类型
210-1 科技型中小企业：本年入库编号
210-2 科技型中小企业：本年入库时间
210-3 科技型中小企业：次年入库编号
210-4 科技型中小企业：次年入库时间
211-1 高新技术企业证书编号1
211-2 高新技术企业发证时间1
211-3 高新技术企业证书编号2
211-4 高新技术企业发证时间2
212 重组事项税务处理方式
213 重组交易类型（填写代码）
214 重组当事方类型（填写代码）
215 政策性搬迁开始时间
216 发生政策性搬迁且停止生产经营无所得年度
217 政策性搬迁损失分期扣除年度
218 发生非货币性资产对外投资递延纳税事项
219 非货币性资产对外投资转让所得递延纳税年度
220 发生技术成果投资入股递延纳税事项
221 技术成果投资入股递延纳税年度
222 发生资产（股权）划转特殊性税务处理事项
223 债务重组所得递延纳税年度
224 研发支出辅助账样式`
  .trim()
  .split('\n')
  .map((row) => [row.slice(0, row.indexOf(' ')), row.slice(row.indexOf(' ') + 1)] as const)

export const shareholderColumns = [
  '股东名称',
  '证件种类',
  '证件号码',
  '投资比例（%）',
  '当年分配的股息、红利等权益性投资收益金额',
  '国籍（注册地址）',
]
