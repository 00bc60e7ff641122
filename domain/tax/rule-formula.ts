/*
 * Turns the text of a formula into a function from the tax base to a fraction. Reading goes down
 * by precedence, from sums to products to single terms, and each step wraps the functions of the
 * steps below it. Faulty text throws while it is read, a division by zero only once an amount is
 * put in.
 */
import { exact } from '../money.ts'

/** Formulas are worked out exactly and rounded once, at the end: a third of 100 times 3 is 100. */
export interface Fraction {
  top: bigint
  /**
   * Never zero after a division, but it may be negative: 1 / -2 keeps its sign down here.
   */
  bottom: bigint
}

type Formula = (amount: Fraction) => Fraction
type Join = (one: Fraction, other: Fraction) => Fraction

const sums: Readonly<Record<string, Join>> = {
  '+': (one, other) => ({ top: one.top * other.bottom + other.top * one.bottom, bottom: one.bottom * other.bottom }),
  '-': (one, other) => ({ top: one.top * other.bottom - other.top * one.bottom, bottom: one.bottom * other.bottom }),
}
const products: Readonly<Record<string, Join>> = {
  '*': (one, other) => ({ top: one.top * other.top, bottom: one.bottom * other.bottom }),
  '/': (one, other) => {
    if (other.top === 0n) throw new RangeError('公式在该计税基础上除以 0')
    return { top: one.top * other.bottom, bottom: one.bottom * other.top }
  },
}

export function fractionOf(decimal: string): Fraction {
  const { digits: top, scale: bottom } = exact(decimal)
  return { top, bottom }
}

/** Reads numbers, + - * / ( ) and `amount`, the tax base. Nothing in it is ever run as code. */
export function readFormula(text: string): Formula {
  // Any other character becomes a sign of its own, so that it is refused later instead of being
  // skipped.
  const signs = text.match(/\d+(?:\.\d+)?|amount|\S/g) ?? []
  let place = 0
  const take = () => signs[place++]

  function chain(joins: Readonly<Record<string, Join>>, next: () => Formula): Formula {
    let formula = next()
    while (Object.hasOwn(joins, signs[place] ?? '')) {
      const join = joins[take() ?? '']
      // Both are held in constants of this round. The new function would otherwise call `formula`
      // after it had been replaced, and so itself without end. Joining from the left makes 10 - 4
      // - 3 come to 3.
      const [one, other] = [formula, next()]
      if (join) formula = (amount) => join(one(amount), other(amount))
    }
    return formula
  }

  const sum = (): Formula => chain(sums, () => chain(products, term))

  function term(): Formula {
    const sign = take()
    if (sign === 'amount') return (amount) => amount
    if (sign === '-') {
      const positive = term()
      return (amount) => {
        const { top, bottom } = positive(amount)
        return { top: -top, bottom }
      }
    }
    if (sign === '(') {
      const inside = sum()
      if (take() !== ')') throw new SyntaxError('公式缺少右括号')
      return inside
    }
    if (!sign || !/^\d/.test(sign)) throw new SyntaxError(sign ? `公式中的“${sign}”位置不正确或不受支持` : '公式不完整')
    const number = fractionOf(sign)
    return () => number
  }

  const formula = sum()
  if (place < signs.length) throw new SyntaxError(`公式中的“${signs[place]}”位置不正确或不受支持`)
  return formula
}
