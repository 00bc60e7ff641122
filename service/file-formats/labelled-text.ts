/** Looks at each run of blanks once: a long one in the middle would otherwise be tried from every place in it. */
const blanksAtEnd = /(?<![\s;；,，])[\s;；,，]+$/

interface Labels<Field extends string> {
  /** How documents name the fields, with blanks between the names. */
  names: readonly (readonly [field: Field, names: string])[]
  /** Fields that may take several lines, up to the next label. */
  long?: readonly Field[]
}

/** Reads “法定代表人：……” and the like, without a model. What carries no label is left alone. */
export function labelReader<Field extends string>({ names, long = [] }: Labels<Field>) {
  const fieldOf = new Map(names.flatMap(([field, all]) => all.split(' ').map((name) => [name.toLowerCase(), field])))
  // Longer names first, since some hold others.
  const known = [...fieldOf.keys()].sort((one, other) => other.length - one.length)
  const spaced = known.map((name) => name.split('').join('\\s*'))
  const label = new RegExp(`(?:^|[\\s,，;；。|])(${spaced.join('|')})\\s*[:：]\\s*`, 'gi')

  return (text: string): Partial<Record<Field, string>> => {
    const found = [...text.matchAll(label)]
    const fields: Partial<Record<Field, string>> = {}
    for (const [index, match] of found.entries()) {
      const field = fieldOf.get((match[1] ?? '').replace(/\s/g, '').toLowerCase())
      if (!field) continue
      const rest = text.slice(match.index + match[0].length, found[index + 1]?.index)
      const value = (long.includes(field) ? rest : (rest.split('\n')[0] ?? '')).replace(blanksAtEnd, '').trim()
      if (value && !fields[field]) fields[field] = value
    }
    return fields
  }
}
