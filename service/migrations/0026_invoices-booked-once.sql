CREATE TABLE "booked_invoices" (
	"workspace_id" uuid NOT NULL,
	"entry_id" uuid NOT NULL,
	"address" text NOT NULL,
	"invoice_number" text NOT NULL,
	CONSTRAINT "booked_invoices_workspace_id_entry_id_address_pk" PRIMARY KEY("workspace_id","entry_id","address")
);
--> statement-breakpoint
ALTER TABLE "booked_invoices" ADD CONSTRAINT "booked_invoices_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "booked_invoices" ADD CONSTRAINT "booked_invoices_entry" FOREIGN KEY ("workspace_id","entry_id") REFERENCES "public"."journal_entries"("workspace_id","id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
CREATE INDEX "booked_invoices_number" ON "booked_invoices" USING btree ("workspace_id","invoice_number");