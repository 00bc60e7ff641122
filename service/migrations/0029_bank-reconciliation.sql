CREATE TABLE "invoice_payments" (
	"workspace_id" uuid NOT NULL,
	"invoice_id" uuid NOT NULL,
	"bank_transaction_id" uuid NOT NULL,
	"amount" bigint NOT NULL,
	"score" integer NOT NULL,
	"created_by" uuid,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL,
	CONSTRAINT "invoice_payments_workspace_id_invoice_id_bank_transaction_id_pk" PRIMARY KEY("workspace_id","invoice_id","bank_transaction_id")
);
--> statement-breakpoint
CREATE TABLE "reconciliation_records" (
	"workspace_id" uuid NOT NULL,
	"id" uuid NOT NULL,
	"bank_account_id" uuid NOT NULL,
	"period_start" date NOT NULL,
	"period_end" date NOT NULL,
	"currency" text NOT NULL,
	"bank_statement_balance" bigint NOT NULL,
	"book_balance" bigint NOT NULL,
	"adjusted_book_balance" bigint NOT NULL,
	"adjusted_bank_balance" bigint NOT NULL,
	"difference" bigint NOT NULL,
	"status" text NOT NULL,
	"outstanding_entries" jsonb NOT NULL,
	"matched_transactions" integer NOT NULL,
	"unmatched_transactions" integer NOT NULL,
	"notes" text,
	"created_by" uuid,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL,
	CONSTRAINT "reconciliation_records_workspace_id_id_pk" PRIMARY KEY("workspace_id","id")
);
--> statement-breakpoint
ALTER TABLE "bank_transactions" DROP CONSTRAINT "bank_transactions_bank_account";
--> statement-breakpoint
DROP INDEX "bank_accounts_number";--> statement-breakpoint
DROP INDEX "bank_transactions_newest";--> statement-breakpoint
DROP INDEX "business_vat_invoices_number";--> statement-breakpoint
ALTER TABLE "bank_accounts" ADD COLUMN "earlier_ledger_account_ids" uuid[] DEFAULT '{}' NOT NULL;--> statement-breakpoint
ALTER TABLE "bank_accounts" ADD COLUMN "balance_day" date;--> statement-breakpoint
ALTER TABLE "bank_accounts" ADD COLUMN "opening_balance" bigint DEFAULT 0 NOT NULL;--> statement-breakpoint
ALTER TABLE "bank_transactions" ADD COLUMN "matched_how" text;--> statement-breakpoint
ALTER TABLE "bank_transactions" ADD COLUMN "matched_by" uuid;--> statement-breakpoint
ALTER TABLE "bank_transactions" ADD COLUMN "matched_at" timestamp with time zone;--> statement-breakpoint
ALTER TABLE "business_vat_invoices" ADD COLUMN "rates" jsonb;--> statement-breakpoint
ALTER TABLE "business_vat_invoices" ADD COLUMN "reverses_number" text;--> statement-breakpoint
ALTER TABLE "business_vat_invoices" ADD COLUMN "reverses_invoice_id" uuid;--> statement-breakpoint
ALTER TABLE "business_vat_invoices" ADD COLUMN "partner_id" uuid;--> statement-breakpoint
ALTER TABLE "invoice_payments" ADD CONSTRAINT "invoice_payments_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "invoice_payments" ADD CONSTRAINT "invoice_payments_created_by_users_id_fk" FOREIGN KEY ("created_by") REFERENCES "public"."users"("id") ON DELETE no action ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "invoice_payments" ADD CONSTRAINT "invoice_payments_invoice" FOREIGN KEY ("workspace_id","invoice_id") REFERENCES "public"."business_vat_invoices"("workspace_id","id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "invoice_payments" ADD CONSTRAINT "invoice_payments_bank_line" FOREIGN KEY ("workspace_id","bank_transaction_id") REFERENCES "public"."bank_transactions"("workspace_id","id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "reconciliation_records" ADD CONSTRAINT "reconciliation_records_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "reconciliation_records" ADD CONSTRAINT "reconciliation_records_created_by_users_id_fk" FOREIGN KEY ("created_by") REFERENCES "public"."users"("id") ON DELETE no action ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "reconciliation_records" ADD CONSTRAINT "reconciliation_records_bank_account" FOREIGN KEY ("workspace_id","bank_account_id") REFERENCES "public"."bank_accounts"("workspace_id","id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
CREATE INDEX "invoice_payments_line" ON "invoice_payments" USING btree ("workspace_id","bank_transaction_id");--> statement-breakpoint
CREATE INDEX "reconciliation_records_latest" ON "reconciliation_records" USING btree ("workspace_id","period_end","created_at");--> statement-breakpoint
ALTER TABLE "bank_transactions" ADD CONSTRAINT "bank_transactions_matched_by_users_id_fk" FOREIGN KEY ("matched_by") REFERENCES "public"."users"("id") ON DELETE no action ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "bank_transactions" ADD CONSTRAINT "bank_transactions_bank_account" FOREIGN KEY ("workspace_id","bank_account_id") REFERENCES "public"."bank_accounts"("workspace_id","id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "business_vat_invoices" ADD CONSTRAINT "business_vat_invoices_reverses" FOREIGN KEY ("workspace_id","reverses_invoice_id") REFERENCES "public"."business_vat_invoices"("workspace_id","id") ON DELETE no action ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "business_vat_invoices" ADD CONSTRAINT "business_vat_invoices_partner" FOREIGN KEY ("workspace_id","partner_id") REFERENCES "public"."partners"("workspace_id","id") ON DELETE no action ON UPDATE no action;--> statement-breakpoint
CREATE INDEX "bank_transactions_status" ON "bank_transactions" USING btree ("workspace_id","bank_account_id","status","transaction_date","id");--> statement-breakpoint
CREATE INDEX "bank_transactions_amount" ON "bank_transactions" USING btree ("workspace_id","bank_account_id","amount");--> statement-breakpoint
CREATE INDEX "bank_transactions_of_voucher" ON "bank_transactions" USING btree ("workspace_id","matched_journal_entry_id") WHERE matched_journal_entry_id is not null;--> statement-breakpoint
CREATE INDEX "business_vat_invoices_reversed" ON "business_vat_invoices" USING btree ("workspace_id","reverses_number") WHERE reverses_number is not null;--> statement-breakpoint
CREATE UNIQUE INDEX "bank_accounts_number" ON "bank_accounts" USING btree ("workspace_id","account_number","currency");--> statement-breakpoint
CREATE INDEX "bank_transactions_newest" ON "bank_transactions" USING btree ("workspace_id","transaction_date","id");--> statement-breakpoint
CREATE UNIQUE INDEX "business_vat_invoices_number" ON "business_vat_invoices" USING btree ("workspace_id","invoice_code","invoice_number");