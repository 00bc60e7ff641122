import { withoutNames } from './vocabulary.ts'

/** The words that ask, longer ones first. */
const asking =
  /多长时间|(?:百分之)?多少个?(?:钱|年|天|日|月|小时|岁|倍)?|多[久长大]|(?:百分之)?几个?(?:年|月(?:份|底)?|天|日|小?时|周|岁|倍|点|成|折|号|份|次)?|什么时候|什么(?:样的?|条件|情况|内容)?|怎么[样办]?|怎样|如何|为什么|归谁|谁|哪[些种个里天]?|何时|还是/g
/** What is or isn't so stands behind them: 要公证吗. */
const may =
  /([要能会])不\1|可不可以|有没有|可以|能够|需要|必须|应该|是否|能否|可否|(?<![主重必摘只])要(?![求约件点])|能(?![力源])|(?<![社开])会(?![计议员])/g

const last = (text: string, sign: RegExp): RegExpExecArray | undefined => [...text.matchAll(sign)].at(-1)

/** Where a clause may say what somebody wants to know of its subject: 公证 in 借款合同要公证吗, 差价 in 转租的差价归谁. */
export function placesOfWanted(clause: string): string[] {
  const masked = withoutNames(clause)
  const found = last(masked, asking)
  if (found) {
    const behind = clause.slice(found.index + found[0].length)
    if (found[0] === '还是') return [behind]
    const before = masked.slice(0, found.index)
    return [behind, before.slice(before.lastIndexOf(' ') + 1)]
  }
  const verb = /[吗嘛]|(\p{Script=Han})不\1|是否|[能可]否/u.test(masked) ? last(masked, may) : undefined
  return verb ? [clause.slice(verb.index + verb[0].length)] : []
}
