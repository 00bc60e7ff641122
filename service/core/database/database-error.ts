import pg from 'pg'

/** The database's own error inside whatever the layers above wrapped around it. */
export function databaseError(error: unknown): pg.DatabaseError | undefined {
  if (error instanceof pg.DatabaseError) return error
  return error instanceof Error && error.cause ? databaseError(error.cause) : undefined
}
