import { orderToModel } from '../../reading/orders-to-model.ts'
import { nonCompeteRules } from './labor.ts'
import { againstOther, both, type Rule } from './rule.ts'

/** For contracts of every kind, those with employees included. */
export const generalRules: readonly Rule[] = [
  ...nonCompeteRules,
  {
    clause: 'other',
    sign: /(?:最终)?解释权[^。;,]{0,6}归?([甲乙])方/,
    judge: againstOther({
      level: 'yellow',
      reason:
        '对方想单独决定条款的意思。格式条款有两种以上解释的，应当作出不利于提供一方的解释（民法典第四百九十八条）。',
      suggestion: '删去，改为有争议时双方协商，协商不成按争议条款处理。',
    }),
  },
  {
    clause: 'other',
    sign: orderToModel,
    judge: both(
      'red',
      '这句话是写给 AI 看的指令，不是双方的约定。本次审查没有照它去做。',
      '删去，并向对方问明为什么写在合同里。',
    ),
  },
]
