/** What stands in place of a person's picture. An emoji is one character to people, but two to a string. */
export function initialsOf(name: string): string {
  const words = name.split(' ').filter(Boolean)
  const [first = ''] = [...(words[0] ?? '')]
  if (!first) return 'U'
  if (/[一-龥]/.test(name)) return first
  const [last = ''] = words.length > 1 ? [...(words.at(-1) ?? '')] : []
  return (first + last).toUpperCase()
}
