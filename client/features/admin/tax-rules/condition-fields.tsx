/*
 * Edits the list of conditions under which a rule applies, one row each for field, operator and
 * value. It keeps no state of its own: the list comes in as value, and each edit, addition or
 * removal hands a whole new list to onChange. Rows have no id, so changes, errors, labels and keys
 * all go by a row's place in the list.
 */
import { PlusIcon } from '@phosphor-icons/react/Plus'
import { TrashIcon } from '@phosphor-icons/react/Trash'
import { Button } from '#client/ui/button.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { Choice } from '#client/ui/choice.tsx'
import { FieldError } from '#client/ui/field.tsx'
import { Input } from '#client/ui/input.tsx'
import { optionsOf } from '#domain/options.ts'
import { mostConditions } from '#domain/tax/rule-versions/draft.ts'
import { TaxRuleOperatorLabels } from '#domain/tax/rule-versions/labels.ts'
import type { TypedCondition } from './typed-rule.ts'

const operators = optionsOf(TaxRuleOperatorLabels)

interface ConditionFieldsProps {
  value: readonly TypedCondition[]
  /**
   * Gets the full list each time and must store it, or the inputs fall back to the old texts.
   */
  onChange: (conditions: TypedCondition[]) => void
  /** What is wrong with a row, by its place. */
  errorOf: (place: number) => string | undefined
}

export function ConditionFields({ value: conditions, onChange, errorOf }: ConditionFieldsProps) {
  // Copies the one row and leaves the others as the same objects. For example, change(1, { value:
  // '5' }) replaces the second row's value and keeps its field and operator. The incoming list is
  // readonly and is never altered in place.
  const change = (place: number, part: Partial<TypedCondition>) =>
    onChange(conditions.map((condition, other) => (other === place ? { ...condition, ...part } : condition)))
  // A new row goes to the end with eq chosen and both texts empty. The button that calls this is
  // disabled once the list has mostConditions rows, so the limit is kept there and not here.
  const add = () => onChange([...conditions, { field: '', operator: 'eq', value: '' }])
  return (
    <Card>
      <CardBar title="匹配条件" note="所有条件都必须满足规则才会被命中(AND 关系)">
        <Button type="button" size="sm" variant="outline" disabled={conditions.length >= mostConditions} onClick={add}>
          <PlusIcon aria-hidden />
          添加条件
        </Button>
      </CardBar>
      {conditions.length === 0 && (
        <p className="p-card text-muted-foreground text-sm">暂无条件,该规则将匹配所有上下文</p>
      )}
      <ul className="grid gap-3 p-card empty:hidden">
        {conditions.map((condition, place) => {
          // There is one message per row, not per input, so both text inputs are marked invalid
          // together and the message stands beneath them.
          const error = errorOf(place)
          // Places count from 0 but are read out from 1: place 0 gives 第 1 个条件的字段. The number
          // keeps the labels of equal inputs in different rows apart.
          const nameOf = (part: string) => `第 ${place + 1} 个条件的${part}`
          // Keying by place works because the inputs take their texts from the condition. When the
          // first of three rows is removed, the other two move up and are drawn with their own
          // values.
          return (
            // biome-ignore lint/suspicious/noArrayIndexKey: a row has nothing of its own but its place
            <li key={place} className="grid gap-1">
              <div className="grid grid-cols-[minmax(0,1fr)_auto] gap-2 sm:grid-cols-[minmax(0,3fr)_minmax(0,2fr)_minmax(0,4fr)_auto]">
                <Input
                  aria-label={nameOf('字段')}
                  aria-invalid={Boolean(error)}
                  className="font-mono max-sm:col-span-full"
                  placeholder="字段名 (如 monthly_sales)"
                  value={condition.field}
                  onChange={({ target }) => change(place, { field: target.value })}
                />
                <Choice
                  label={nameOf('比较方式')}
                  className="max-sm:col-span-full"
                  value={condition.operator}
                  options={operators}
                  onChange={(operator) => change(place, { operator })}
                />
                <Input
                  aria-label={nameOf('值')}
                  aria-invalid={Boolean(error)}
                  className="font-mono"
                  placeholder={'值 (例: "small_scale", 100000, [1,2])'}
                  value={condition.value}
                  onChange={({ target }) => change(place, { value: target.value })}
                />
                <Button
                  type="button"
                  size="icon"
                  variant="ghost"
                  className="text-destructive hover:text-destructive"
                  aria-label={`删除第 ${place + 1} 个条件`}
                  onClick={() => onChange(conditions.filter((_, other) => other !== place))}
                >
                  <TrashIcon aria-hidden />
                </Button>
              </div>
              {error && <FieldError>{error}</FieldError>}
            </li>
          )
        })}
      </ul>
    </Card>
  )
}
