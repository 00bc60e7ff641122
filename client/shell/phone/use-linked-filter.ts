import { useState } from 'react'
import { useSearchParams } from 'react-router'
import { withParameters } from '#client/core/with-parameters.ts'
import { readMonth } from '#domain/dates.ts'
import type { Option } from '#domain/options.ts'

/**
 * A list's filter, which a link may bring along. It stands in the address too, so that 更多操作 takes it to the page; an
 * open record has an address of its own, and the list behind it stays as it was.
 */
function useLinkedValue<Value extends string>(name: string, read: (text: string) => Value | undefined, all: Value) {
  const [parameters, setParameters] = useSearchParams()
  const linked = read(parameters.get(name) ?? '')
  const [chosen, setChosen] = useState(linked ?? all)
  const [seen, setSeen] = useState(linked)
  if (linked !== seen) {
    setSeen(linked)
    if (linked) setChosen(linked)
  }
  const choose = (value: Value) => {
    setChosen(value)
    setParameters(withParameters({ [name]: value === all ? null : value }), { replace: true })
  }
  return [chosen, choose] as const
}

export const useLinkedFilter = <Value extends string>(name: string, options: readonly Option<Value>[], all: Value) =>
  useLinkedValue(name, (text) => options.find(({ value }) => value === text)?.value, all)

/** As "2026-11", or nothing for all of them. */
export const useLinkedMonth = () => useLinkedValue('month', readMonth, '')
