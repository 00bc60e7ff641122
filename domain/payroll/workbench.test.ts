/*
 * Checks which tabs payrollGroupsOf leaves to a company, by its scale and its stored choice of
 * features, and how they are named.
 */
import { expect, it } from 'vitest'
import { payrollGroupsOf } from './workbench.ts'

const featuresOf = (enabled_features: string[]) => ({ view_config: { payroll: { enabled_features } } })
/**
 * Gives one number per group in catalogue order; a group without tabs stays as 0.
 */
const counts = (enterprise_scale: string | null, settings: object = {}) =>
  payrollGroupsOf({ enterprise_scale, settings: settings as Record<string, unknown> }).map(({ tabs }) => tabs.length)

// A stored choice overrules the scale, even an empty one, which switches everything off.
it.each<[string, number[], number[]]>([
  ['a company that has chosen nothing', counts(null), [6, 5, 4, 2]],
  ['a micro enterprise', counts('micro'), [6, 5, 3, 2]],
  ['a micro enterprise with shares for its staff', counts('micro', featuresOf(['equity-incentive'])), [0, 0, 1, 0]],
  [
    'a choice with a feature that has no tab',
    counts('large', featuresOf(['overseas-dispatch', 'payroll'])),
    [0, 1, 0, 0],
  ],
  ['an empty choice', counts('large', featuresOf([])), [0, 0, 0, 0]],
])('offers %s its tabs', (_, offered, expected) => expect(offered).toEqual(expected))

it('names tabs as the settings do', () => {
  const [files] = payrollGroupsOf({ enterprise_scale: null, settings: {} })
  // A tab without a known label would show its id here.
  expect(files?.tabs.map(({ label }) => label)).toEqual([
    '员工档案',
    '劳动合同',
    '扣缴义务人',
    '专项扣除',
    '个税申报汇总',
    '年金扣除',
  ])
})
