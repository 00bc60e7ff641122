DROP INDEX "business_vat_invoices_number";--> statement-breakpoint
ALTER TABLE "bank_transactions" ADD COLUMN "balance" bigint;--> statement-breakpoint
CREATE UNIQUE INDEX "business_vat_invoices_number" ON "business_vat_invoices" USING btree ("workspace_id","invoice_code","invoice_number") WHERE status <> 'void';