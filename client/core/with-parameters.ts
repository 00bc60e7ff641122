/** For `setSearchParams`: the address with these parameters, null for one that goes, and all others as they are. */
export const withParameters = (changes: Readonly<Record<string, string | null>>) => (present: URLSearchParams) => {
  for (const [name, value] of Object.entries(changes)) {
    if (value === null) present.delete(name)
    else present.set(name, value)
  }
  return present
}
