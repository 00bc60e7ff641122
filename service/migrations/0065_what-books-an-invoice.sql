ALTER TABLE "business_vat_invoices" ADD COLUMN "unbooked_on" date;--> statement-breakpoint
ALTER TABLE "invoice_entry_links" ADD COLUMN "told_by" uuid;--> statement-breakpoint
ALTER TABLE "invoice_entry_links" ADD CONSTRAINT "invoice_entry_links_told_by_users_id_fk" FOREIGN KEY ("told_by") REFERENCES "public"."users"("id") ON DELETE no action ON UPDATE no action;