import { expect, it } from 'vitest'
import { toldApart } from './namesakes.ts'

it.each<[string, [department: string | null, number: string | null, hired: string][], string[]]>([
  [
    'by their departments',
    [
      ['财务部', null, ''],
      [null, null, ''],
    ],
    ['王芳（财务部）', '王芳'],
  ],
  [
    'by their numbers',
    [
      ['财务部', '****002X', ''],
      ['财务部', '110105198001010011', ''],
    ],
    ['王芳（002X）', '王芳（0011）'],
  ],
  [
    'by the day on which they came',
    [
      ['财务部', null, '2026-01-01'],
      ['财务部', null, '2026-03-01'],
    ],
    ['王芳（2026-01-01 入职）', '王芳（2026-03-01 入职）'],
  ],
  ['not at all where there is one', [['财务部', null, '']], ['王芳']],
])('tells people of one name apart %s', (_, people, names) => {
  const staff = people.map(([department, id_card_no, hire_date], place) => ({
    id: String(place),
    name: '王芳',
    department,
    id_card_no,
    hire_date,
  }))
  expect(toldApart(staff).map(({ name }) => name)).toEqual(names)
})
