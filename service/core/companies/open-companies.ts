import { sql } from 'drizzle-orm'

/** Where a query looks for whom to remind: of a company that the platform has suspended nobody hears meanwhile. */
export const inOpenCompany = sql`workspace_id not in (select id from workspaces where suspended_at is not null)`
