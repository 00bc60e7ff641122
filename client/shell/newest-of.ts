/** A record that is open for writing, as the list has it by now: somebody else may have saved it since. */
export const newestOf = <Row extends { id: string }>(rows: readonly Row[] | undefined, opened: Row): Row =>
  rows?.find(({ id }) => id === opened.id) ?? opened
