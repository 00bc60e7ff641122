import { expect, test } from 'vitest'
import { cn } from './cn.ts'
import theme from './theme.css?raw'

const tokens = (family: string) => [
  ...new Set([...theme.matchAll(new RegExp(`--${family}-([a-z0-9-]+?)(?:--[a-z-]+)?:`, 'g'))].map(([, name]) => name)),
]

test('a caller’s size replaces any size of ours', () => {
  const families = [
    ['p', [...tokens('spacing'), ...tokens('padding')]],
    ['h', [...tokens('spacing'), ...tokens('height')]],
    ['rounded', tokens('radius')],
    ['text', tokens('text')],
  ] as const
  for (const [utility, names] of families) {
    expect(names.length).toBeGreaterThan(5)
    for (const name of names) expect(cn(`${utility}-${name}`, `${utility}-[1rem]`)).toBe(`${utility}-[1rem]`)
  }
})

test('a text size and a text colour, a border width and a border colour stand side by side', () => {
  for (const classes of ['text-control text-muted-foreground', 'border-switch border-transparent'])
    expect(cn(classes)).toBe(classes)
})
