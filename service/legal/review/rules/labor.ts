import { isDay } from '#domain/dates.ts'
import { type Cents, formatAmount, parseAmount, shareOf } from '#domain/money.ts'
import { probationCapMonths, wholeMonths } from '#domain/payroll/contracts/term.ts'
import type { ReadContract } from '../reading/contract.ts'
import { both, type Rule } from './rule.ts'

const textOf = ({ sentences }: ReadContract): string => sentences.map(({ plain }) => plain).join('')

/** In whole months; none for a contract without an end, or one that doesn't say. */
function termOfWork(contract: ReadContract): number | undefined {
  const text = textOf(contract)
  const day = String.raw`(\d{4})年(\d{1,2})月(\d{1,2})日`
  const days = new RegExp(`${day}起?[，,]?(?:至|到)${day}`).exec(text)?.slice(1)
  if (!days) {
    const [, long, unit] = /(?:合同|期限)[^。;试]{0,8}?(?<!\d)(\d{1,2})(年|个月)/.exec(text) ?? []
    return long ? Number(long) * (unit === '年' ? 12 : 1) : undefined
  }
  const [start = '', end = ''] = [days.slice(0, 3), days.slice(3)].map((parts) =>
    parts.map((part) => part.padStart(2, '0')).join('-'),
  )
  return isDay(start) && isDay(end) ? wholeMonths(start, end) : undefined
}

function wageIn(contract: ReadContract): Cents | undefined {
  const [, figure] =
    /(?<!试用期[^。;,]{0,4})(?:月工资|基本工资|月薪|工资)[^\d。;,]{0,12}([\d,]+(?:\.\d+)?)元/.exec(textOf(contract)) ??
    []
  return figure ? parseAmount(figure.replaceAll(',', '')) : undefined
}

/** What the law doesn't let an employer agree on. */
export const laborRules: readonly Rule[] = [
  {
    clause: 'other',
    types: ['labor'],
    sign: /(?:放弃|不缴纳|不缴|无需缴纳|不参加)[^。;,]{0,8}(?:社保|社会保险)/,
    judge: both(
      'red',
      '不缴社会保险的约定无效，劳动者可以据此离职并要求经济补偿。',
      '删去，自用工之日起 30 日内办理社会保险登记。',
    ),
  },
  {
    clause: 'other',
    types: ['labor'],
    sign: /试用期(?!工资)[^。;,]{0,16}?(?<![\d年])(\d{1,2})个?(月|年)/,
    judge: ({ found, contract }) => {
      const months = Number(found[1]) * (found[2] === '年' ? 12 : 1)
      const term = termOfWork(contract)
      const cap = probationCapMonths(term)
      if (months <= cap) return undefined
      const reason =
        term === undefined
          ? `试用期最长 6 个月，这里是 ${months} 个月（劳动合同法第十九条）。`
          : `合同期限 ${term} 个月，试用期${cap > 0 ? `最长 ${cap} 个月` : '不得约定'}，这里是 ${months} 个月（劳动合同法第十九条）。`
      return both(
        'red',
        reason,
        '按合同期限缩短试用期：三个月以上不满一年的不超过 1 个月，不满三年的不超过 2 个月，三年以上的不超过 6 个月。',
      )()
    },
  },
  {
    clause: 'payment_terms',
    types: ['labor'],
    sign: /试用期(?:内)?(?:的)?(?:月)?(?:工资|薪资|月薪)[^\d。;,]{0,12}([\d,]+(?:\.\d+)?)元/,
    judge: ({ found, contract }) => {
      const agreed = wageIn(contract)
      const paid = parseAmount((found[1] ?? '').replaceAll(',', ''))
      if (agreed === undefined || paid === undefined || paid >= shareOf(agreed, '0.8')) return undefined
      return both(
        'red',
        `试用期工资不得低于约定工资的 80%，即 ${formatAmount(shareOf(agreed, '0.8'))}（劳动合同法实施条例第十五条）。`,
        '把试用期工资提高到约定工资的 80% 以上，并且不低于当地最低工资。',
      )()
    },
  },
  {
    clause: 'payment_terms',
    types: ['labor'],
    sign: /(?:不另?(?:行)?(?:付|支付|计|发)|没有|无)[^。;,]{0,4}加班(?:费|工资)/,
    judge: both(
      'red',
      '加班应当支付加班工资：工作日不低于 150%，休息日不能补休的不低于 200%，法定休假日不低于 300%（劳动法第四十四条）。',
      '删去，按国家规定支付加班工资或者安排补休。',
    ),
  },
  {
    clause: 'payment_terms',
    types: ['labor'],
    sign: /工资[^。;,]{0,6}(?:延后|推迟|延迟|压)[^。;,]{0,4}\d+个?月/,
    judge: both('red', '工资至少每月支付一次（工资支付暂行规定第七条）。', '写明每月固定的发薪日。'),
  },
  {
    clause: 'other',
    types: ['labor'],
    sign: /押金|保证金|扣押[^。;,]{0,8}证/,
    judge: both('red', '用人单位不得向劳动者收取押金、保证金，也不得扣押证件。', '删去，已收取的应当退还。'),
  },
  {
    clause: 'liability',
    types: ['labor'],
    sign: /(?:工伤|伤亡|意外)[^。;]{0,12}(?:自负|自理|自行承担|无关|概不负责|不负责|不承担)/,
    judge: both(
      'red',
      '造成人身损害的免责无效（民法典第五百零六条），工伤仍由单位和工伤保险承担。',
      '删去，依法参加工伤保险。',
    ),
  },
  {
    clause: 'termination',
    types: ['labor'],
    sign: /(?:不得|禁止|不准|不能)[^。;,]{0,6}(?:结婚|怀孕|生育|恋爱)/,
    judge: both('red', '限制结婚、生育的约定无效，据此解除合同是违法解除。', '删去这项限制。'),
  },
  {
    clause: 'penalty',
    types: ['labor'],
    sign: /(?:离职|辞职|提前解除|提前离开)[^。;]{0,24}违约金/,
    judge: ({ plain, contract }) =>
      /培训|竞业/.test(plain) || (plain.includes('服务期') && textOf(contract).includes('培训'))
        ? undefined
        : both(
            'red',
            '除培训服务期和竞业限制外，不得约定由劳动者承担违约金（劳动合同法第二十五条）。',
            '删去这项违约金。',
          )(),
  },
  {
    clause: 'non_compete',
    sign: /(?:竞业(?:限制|禁止)|离职后)[^。;]{0,40}?(\d+)(年|个月)/,
    judge: ({ found, plain }) => {
      if (!/竞业|竞争|同行|同类/.test(plain)) return undefined
      const months = Number(found[1]) * (found[2] === '年' ? 12 : 1)
      return months > 24
        ? both(
            'red',
            `竞业限制最长 2 年，这里是 ${found[1]}${found[2]}（劳动合同法第二十四条）。`,
            '把期限改为 2 年以内，并按月支付补偿。',
          )()
        : undefined
    },
  },
]
