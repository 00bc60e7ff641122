ALTER TABLE "income_postings" ADD COLUMN "cost_entry_id" uuid;--> statement-breakpoint
ALTER TABLE "payroll_records" ADD COLUMN "tax_month" text;--> statement-breakpoint
-- What was declared stays as it was: until now wages were declared under their own month.
DO $$
DECLARE
  secured boolean := (SELECT relforcerowsecurity FROM pg_class WHERE oid = 'payroll_records'::regclass);
BEGIN
  IF secured THEN ALTER TABLE payroll_records NO FORCE ROW LEVEL SECURITY; END IF;
  UPDATE payroll_records SET tax_month = period;
  IF secured THEN ALTER TABLE payroll_records FORCE ROW LEVEL SECURITY; END IF;
END $$;--> statement-breakpoint
ALTER TABLE "payroll_records" ALTER COLUMN "tax_month" SET NOT NULL;--> statement-breakpoint
ALTER TABLE "income_postings" ADD CONSTRAINT "income_postings_cost_voucher" FOREIGN KEY ("workspace_id","cost_entry_id") REFERENCES "public"."journal_entries"("workspace_id","id") ON DELETE no action ON UPDATE no action;--> statement-breakpoint
CREATE INDEX "income_postings_cost_entry" ON "income_postings" USING btree ("workspace_id","cost_entry_id");--> statement-breakpoint
CREATE INDEX "payroll_records_tax_month" ON "payroll_records" USING btree ("workspace_id","tax_month");