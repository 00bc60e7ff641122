import { groupBy } from '../../groups.ts'
import { lastFour } from '../../id-number.ts'
import { recordOf } from '../../records.ts'
import type { Employee } from './api.ts'

type Person = Pick<Employee, 'id' | 'name' | 'department' | 'id_card_no' | 'hire_date'>

const startOf = ({ hire_date }: Person): string => `${hire_date} 入职`

/** What may tell people of one name apart, the plainest first. */
const marks: readonly ((person: Person) => string)[] = [
  ({ department }) => department ?? '',
  ({ id_card_no }) => (id_card_no ? lastFour(id_card_no) : ''),
  startOf,
]

/** The same people, where a name occurs twice with what tells them apart: "王芳（财务部）", or "王芳（002X）" in one department. */
export function toldApart<One extends Person>(staff: readonly One[]): One[] {
  const namesakes = groupBy(staff, ({ name }) => name)
  return staff.map((person) => {
    const people = namesakes.get(person.name) ?? []
    if (people.length < 2) return person
    const mark = (marks.find((markOf) => new Set(people.map(markOf)).size === people.length) ?? startOf)(person)
    return mark ? { ...person, name: `${person.name}（${mark}）` } : person
  })
}

/** Records of what employees are paid, as lists show them: under the names by which these people are told apart. */
export function namedAs<Entry extends object>(
  entries: readonly Entry[],
  staff: readonly Pick<Employee, 'id' | 'name'>[],
): Entry[] {
  const names = new Map(staff.map(({ id, name }) => [id, name]))
  return entries.map((entry) => {
    const { employee_id, employee_name } = recordOf(entry)
    const name = names.get(String(employee_id)) ?? employee_name
    return name === employee_name ? entry : { ...entry, employee_name: name }
  })
}
