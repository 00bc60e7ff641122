/*
 * Has drizzle-kit write PostgreSQL migrations from each tables.ts under service.
 */
import { defineConfig } from 'drizzle-kit'

export default defineConfig({
  dialect: 'postgresql',
  casing: 'snake_case',
  schema: './service/**/tables.ts',
  out: './service/migrations',
})
