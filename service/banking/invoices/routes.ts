import { and, count, desc, eq, gte, lte, or } from 'drizzle-orm'
import { businessVatInvoices as contract } from '#domain/banking/invoices/api.ts'
import { contains } from '../../core/matching.ts'
import { serve } from '../../core/serve.ts'
import { businessVatInvoices as invoices } from '../tables.ts'
import { toInvoices } from './read-invoices.ts'

const { list } = contract

export const invoiceRoutes = serve(
  { list },
  {
    list: async ({ db, query }) => {
      const wanted = and(
        query.status ? eq(invoices.status, query.status) : undefined,
        query.direction ? eq(invoices.direction, query.direction) : undefined,
        query.date_from ? gte(invoices.issueDate, query.date_from) : undefined,
        query.date_to ? lte(invoices.issueDate, query.date_to) : undefined,
        query.search
          ? or(
              ...[invoices.buyerName, invoices.sellerName, invoices.invoiceNumber].map((text) =>
                contains(text, query.search ?? ''),
              ),
            )
          : undefined,
      )
      const rows = await db
        .select()
        .from(invoices)
        .where(wanted)
        .orderBy(desc(invoices.issueDate), desc(invoices.id))
        .limit(query.limit)
        .offset(query.offset)
      const [all] = await db.select({ total: count() }).from(invoices).where(wanted)
      return { items: await toInvoices(db, rows), total: all?.total ?? 0 }
    },
  },
)
