CREATE TABLE "bank_transactions" (
	"workspace_id" uuid NOT NULL,
	"id" uuid NOT NULL,
	"bank_account_id" uuid NOT NULL,
	"transaction_date" date NOT NULL,
	"transaction_type" text NOT NULL,
	"amount" bigint NOT NULL,
	"currency" text NOT NULL,
	"description" text DEFAULT '' NOT NULL,
	"counterparty" text,
	"reference_number" text,
	"status" text DEFAULT 'unmatched' NOT NULL,
	"matched_journal_entry_id" uuid,
	"notes" text,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL,
	"updated_at" timestamp with time zone DEFAULT now() NOT NULL,
	CONSTRAINT "bank_transactions_workspace_id_id_pk" PRIMARY KEY("workspace_id","id")
);
--> statement-breakpoint
CREATE TABLE "business_vat_invoices" (
	"workspace_id" uuid NOT NULL,
	"id" uuid NOT NULL,
	"direction" text NOT NULL,
	"invoice_type" text NOT NULL,
	"invoice_format" text NOT NULL,
	"invoice_code" text DEFAULT '' NOT NULL,
	"invoice_number" text NOT NULL,
	"issue_date" date NOT NULL,
	"buyer_name" text NOT NULL,
	"buyer_tax_number" text,
	"buyer_address" text,
	"buyer_bank" text,
	"seller_name" text NOT NULL,
	"seller_tax_number" text,
	"seller_address" text,
	"seller_bank" text,
	"amount_excl_tax" bigint NOT NULL,
	"tax_rate" numeric(5, 2) NOT NULL,
	"tax_amount" bigint NOT NULL,
	"amount_incl_tax" bigint NOT NULL,
	"remarks" text,
	"status" text DEFAULT 'normal' NOT NULL,
	"attachment_url" text,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL,
	"updated_at" timestamp with time zone DEFAULT now() NOT NULL,
	CONSTRAINT "business_vat_invoices_workspace_id_id_pk" PRIMARY KEY("workspace_id","id")
);
--> statement-breakpoint
CREATE TABLE "invoice_entry_links" (
	"workspace_id" uuid NOT NULL,
	"invoice_id" uuid NOT NULL,
	"entry_id" uuid NOT NULL,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL,
	CONSTRAINT "invoice_entry_links_workspace_id_invoice_id_entry_id_pk" PRIMARY KEY("workspace_id","invoice_id","entry_id")
);
--> statement-breakpoint
CREATE TABLE "departments" (
	"workspace_id" uuid NOT NULL,
	"id" uuid NOT NULL,
	"code" text NOT NULL,
	"name" text NOT NULL,
	"is_active" boolean DEFAULT true NOT NULL,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL,
	"updated_at" timestamp with time zone DEFAULT now() NOT NULL,
	CONSTRAINT "departments_workspace_id_id_pk" PRIMARY KEY("workspace_id","id")
);
--> statement-breakpoint
CREATE TABLE "partners" (
	"workspace_id" uuid NOT NULL,
	"id" uuid NOT NULL,
	"code" text NOT NULL,
	"name" text NOT NULL,
	"is_active" boolean DEFAULT true NOT NULL,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL,
	"updated_at" timestamp with time zone DEFAULT now() NOT NULL,
	"partner_type" text NOT NULL,
	"unified_social_credit_code" text,
	"contact_person" text,
	"phone" text,
	CONSTRAINT "partners_workspace_id_id_pk" PRIMARY KEY("workspace_id","id")
);
--> statement-breakpoint
CREATE TABLE "projects" (
	"workspace_id" uuid NOT NULL,
	"id" uuid NOT NULL,
	"code" text NOT NULL,
	"name" text NOT NULL,
	"is_active" boolean DEFAULT true NOT NULL,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL,
	"updated_at" timestamp with time zone DEFAULT now() NOT NULL,
	CONSTRAINT "projects_workspace_id_id_pk" PRIMARY KEY("workspace_id","id")
);
--> statement-breakpoint
CREATE TABLE "inventory_items" (
	"workspace_id" uuid NOT NULL,
	"id" uuid NOT NULL,
	"sku" text NOT NULL,
	"title" text NOT NULL,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL,
	CONSTRAINT "inventory_items_workspace_id_id_pk" PRIMARY KEY("workspace_id","id")
);
--> statement-breakpoint
CREATE TABLE "inventory_levels" (
	"workspace_id" uuid NOT NULL,
	"item_id" uuid NOT NULL,
	"location_id" uuid NOT NULL,
	"quantity" numeric(18, 4) DEFAULT '0' NOT NULL,
	"incoming" numeric(18, 4) DEFAULT '0' NOT NULL,
	"cost" bigint,
	"currency" text,
	CONSTRAINT "inventory_levels_workspace_id_item_id_location_id_pk" PRIMARY KEY("workspace_id","item_id","location_id"),
	CONSTRAINT "inventory_levels_not_below_zero" CHECK ("inventory_levels"."quantity" >= 0 and "inventory_levels"."incoming" >= 0)
);
--> statement-breakpoint
CREATE TABLE "inventory_locations" (
	"workspace_id" uuid NOT NULL,
	"id" uuid NOT NULL,
	"name" text NOT NULL,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL,
	CONSTRAINT "inventory_locations_workspace_id_id_pk" PRIMARY KEY("workspace_id","id")
);
--> statement-breakpoint
CREATE TABLE "inventory_moves" (
	"workspace_id" uuid NOT NULL,
	"id" uuid NOT NULL,
	"item_id" uuid NOT NULL,
	"location_id" uuid NOT NULL,
	"quantity" numeric(18, 4) DEFAULT '0' NOT NULL,
	"cost" bigint,
	"currency" text,
	"order_line_id" uuid,
	"supplier_reference" text,
	"created_by" uuid,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL,
	CONSTRAINT "inventory_moves_workspace_id_id_pk" PRIMARY KEY("workspace_id","id")
);
--> statement-breakpoint
CREATE TABLE "inventory_order_lines" (
	"workspace_id" uuid NOT NULL,
	"id" uuid NOT NULL,
	"order_id" uuid NOT NULL,
	"position" integer NOT NULL,
	"item_id" uuid NOT NULL,
	"location_id" uuid NOT NULL,
	"variant_title" text,
	"quantity" integer NOT NULL,
	"fulfilled" integer DEFAULT 0 NOT NULL,
	CONSTRAINT "inventory_order_lines_workspace_id_id_pk" PRIMARY KEY("workspace_id","id"),
	CONSTRAINT "inventory_order_lines_fulfilled" CHECK ("inventory_order_lines"."fulfilled" between 0 and "inventory_order_lines"."quantity")
);
--> statement-breakpoint
CREATE TABLE "inventory_orders" (
	"workspace_id" uuid NOT NULL,
	"id" uuid NOT NULL,
	"display_id" text NOT NULL,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL,
	CONSTRAINT "inventory_orders_workspace_id_id_pk" PRIMARY KEY("workspace_id","id")
);
--> statement-breakpoint
CREATE TABLE "account_day_sums" (
	"workspace_id" uuid NOT NULL,
	"day" date NOT NULL,
	"account_id" uuid NOT NULL,
	"kind" text NOT NULL,
	"debit" bigint NOT NULL,
	"credit" bigint NOT NULL,
	CONSTRAINT "account_day_sums_workspace_id_day_account_id_kind_pk" PRIMARY KEY("workspace_id","day","account_id","kind")
);
--> statement-breakpoint
CREATE TABLE "books" (
	"workspace_id" uuid PRIMARY KEY NOT NULL,
	"opening_date" date NOT NULL,
	"updated_at" timestamp with time zone DEFAULT now() NOT NULL
);
--> statement-breakpoint
CREATE TABLE "opening_balances" (
	"workspace_id" uuid NOT NULL,
	"account_id" uuid NOT NULL,
	"debit" bigint NOT NULL,
	"credit" bigint NOT NULL,
	"updated_at" timestamp with time zone DEFAULT now() NOT NULL,
	CONSTRAINT "opening_balances_workspace_id_account_id_pk" PRIMARY KEY("workspace_id","account_id")
);
--> statement-breakpoint
ALTER TABLE "journal_entries" ADD COLUMN "attachment_urls" text[] DEFAULT '{}' NOT NULL;--> statement-breakpoint
ALTER TABLE "journal_entries" ADD COLUMN "submitted_by" uuid;--> statement-breakpoint
ALTER TABLE "journal_entries" ADD COLUMN "rejected_by" uuid;--> statement-breakpoint
ALTER TABLE "journal_entries" ADD COLUMN "rejected_at" timestamp with time zone;--> statement-breakpoint
ALTER TABLE "journal_entries" ADD COLUMN "reject_reason" text;--> statement-breakpoint
ALTER TABLE "journal_entries" ADD COLUMN "reverses_entry_id" uuid;--> statement-breakpoint
ALTER TABLE "journal_entries" ADD COLUMN "bank_transaction_id" uuid;--> statement-breakpoint
ALTER TABLE "journal_entries" ADD COLUMN "origin_type" text;--> statement-breakpoint
ALTER TABLE "journal_entries" ADD COLUMN "origin_id" uuid;--> statement-breakpoint
ALTER TABLE "journal_entry_counts" ADD COLUMN "total" bigint DEFAULT 0 NOT NULL;--> statement-breakpoint
ALTER TABLE "journal_entry_lines" ADD COLUMN "transaction_currency" text;--> statement-breakpoint
ALTER TABLE "journal_entry_lines" ADD COLUMN "transaction_debit" bigint;--> statement-breakpoint
ALTER TABLE "journal_entry_lines" ADD COLUMN "transaction_credit" bigint;--> statement-breakpoint
ALTER TABLE "journal_entry_lines" ADD COLUMN "exchange_rate_id" uuid;--> statement-breakpoint
ALTER TABLE "journal_entry_lines" ADD COLUMN "department_id" uuid;--> statement-breakpoint
ALTER TABLE "journal_entry_lines" ADD COLUMN "project_id" uuid;--> statement-breakpoint
ALTER TABLE "journal_entry_lines" ADD COLUMN "partner_id" uuid;--> statement-breakpoint
ALTER TABLE "bank_transactions" ADD CONSTRAINT "bank_transactions_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "bank_transactions" ADD CONSTRAINT "bank_transactions_bank_account" FOREIGN KEY ("workspace_id","bank_account_id") REFERENCES "public"."bank_accounts"("workspace_id","id") ON DELETE no action ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "bank_transactions" ADD CONSTRAINT "bank_transactions_voucher" FOREIGN KEY ("workspace_id","matched_journal_entry_id") REFERENCES "public"."journal_entries"("workspace_id","id") ON DELETE no action ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "business_vat_invoices" ADD CONSTRAINT "business_vat_invoices_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "invoice_entry_links" ADD CONSTRAINT "invoice_entry_links_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "invoice_entry_links" ADD CONSTRAINT "invoice_entry_links_invoice" FOREIGN KEY ("workspace_id","invoice_id") REFERENCES "public"."business_vat_invoices"("workspace_id","id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "invoice_entry_links" ADD CONSTRAINT "invoice_entry_links_voucher" FOREIGN KEY ("workspace_id","entry_id") REFERENCES "public"."journal_entries"("workspace_id","id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "departments" ADD CONSTRAINT "departments_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "partners" ADD CONSTRAINT "partners_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "projects" ADD CONSTRAINT "projects_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "inventory_items" ADD CONSTRAINT "inventory_items_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "inventory_levels" ADD CONSTRAINT "inventory_levels_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "inventory_levels" ADD CONSTRAINT "inventory_levels_item" FOREIGN KEY ("workspace_id","item_id") REFERENCES "public"."inventory_items"("workspace_id","id") ON DELETE no action ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "inventory_levels" ADD CONSTRAINT "inventory_levels_location" FOREIGN KEY ("workspace_id","location_id") REFERENCES "public"."inventory_locations"("workspace_id","id") ON DELETE no action ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "inventory_locations" ADD CONSTRAINT "inventory_locations_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "inventory_moves" ADD CONSTRAINT "inventory_moves_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "inventory_moves" ADD CONSTRAINT "inventory_moves_created_by_users_id_fk" FOREIGN KEY ("created_by") REFERENCES "public"."users"("id") ON DELETE no action ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "inventory_moves" ADD CONSTRAINT "inventory_moves_level" FOREIGN KEY ("workspace_id","item_id","location_id") REFERENCES "public"."inventory_levels"("workspace_id","item_id","location_id") ON DELETE no action ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "inventory_moves" ADD CONSTRAINT "inventory_moves_order_line" FOREIGN KEY ("workspace_id","order_line_id") REFERENCES "public"."inventory_order_lines"("workspace_id","id") ON DELETE no action ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "inventory_order_lines" ADD CONSTRAINT "inventory_order_lines_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "inventory_order_lines" ADD CONSTRAINT "inventory_order_lines_order" FOREIGN KEY ("workspace_id","order_id") REFERENCES "public"."inventory_orders"("workspace_id","id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "inventory_order_lines" ADD CONSTRAINT "inventory_order_lines_item" FOREIGN KEY ("workspace_id","item_id") REFERENCES "public"."inventory_items"("workspace_id","id") ON DELETE no action ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "inventory_order_lines" ADD CONSTRAINT "inventory_order_lines_location" FOREIGN KEY ("workspace_id","location_id") REFERENCES "public"."inventory_locations"("workspace_id","id") ON DELETE no action ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "inventory_orders" ADD CONSTRAINT "inventory_orders_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "account_day_sums" ADD CONSTRAINT "account_day_sums_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "books" ADD CONSTRAINT "books_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "opening_balances" ADD CONSTRAINT "opening_balances_books" FOREIGN KEY ("workspace_id") REFERENCES "public"."books"("workspace_id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "opening_balances" ADD CONSTRAINT "opening_balances_account" FOREIGN KEY ("workspace_id","account_id") REFERENCES "public"."accounts"("workspace_id","id") ON DELETE no action ON UPDATE no action;--> statement-breakpoint
CREATE INDEX "bank_transactions_newest" ON "bank_transactions" USING btree ("workspace_id","bank_account_id","transaction_date");--> statement-breakpoint
CREATE UNIQUE INDEX "business_vat_invoices_number" ON "business_vat_invoices" USING btree ("workspace_id","direction","invoice_code","invoice_number");--> statement-breakpoint
CREATE INDEX "business_vat_invoices_newest" ON "business_vat_invoices" USING btree ("workspace_id","issue_date","id");--> statement-breakpoint
CREATE INDEX "invoice_entry_links_entry" ON "invoice_entry_links" USING btree ("workspace_id","entry_id");--> statement-breakpoint
CREATE UNIQUE INDEX "departments_code" ON "departments" USING btree ("workspace_id","code");--> statement-breakpoint
CREATE UNIQUE INDEX "partners_code" ON "partners" USING btree ("workspace_id","code");--> statement-breakpoint
CREATE UNIQUE INDEX "projects_code" ON "projects" USING btree ("workspace_id","code");--> statement-breakpoint
CREATE UNIQUE INDEX "inventory_items_sku" ON "inventory_items" USING btree ("workspace_id","sku");--> statement-breakpoint
CREATE UNIQUE INDEX "inventory_locations_name" ON "inventory_locations" USING btree ("workspace_id","name");--> statement-breakpoint
CREATE UNIQUE INDEX "inventory_order_lines_position" ON "inventory_order_lines" USING btree ("workspace_id","order_id","position");--> statement-breakpoint
CREATE INDEX "inventory_order_lines_open" ON "inventory_order_lines" USING btree ("workspace_id","item_id","location_id") WHERE fulfilled < quantity;--> statement-breakpoint
CREATE UNIQUE INDEX "inventory_orders_number" ON "inventory_orders" USING btree ("workspace_id","display_id");--> statement-breakpoint
ALTER TABLE "journal_entries" ADD CONSTRAINT "journal_entries_submitted_by_users_id_fk" FOREIGN KEY ("submitted_by") REFERENCES "public"."users"("id") ON DELETE no action ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "journal_entries" ADD CONSTRAINT "journal_entries_rejected_by_users_id_fk" FOREIGN KEY ("rejected_by") REFERENCES "public"."users"("id") ON DELETE no action ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "journal_entries" ADD CONSTRAINT "journal_entries_reversed" FOREIGN KEY ("workspace_id","reverses_entry_id") REFERENCES "public"."journal_entries"("workspace_id","id") ON DELETE no action ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "journal_entry_lines" ADD CONSTRAINT "journal_entry_lines_rate" FOREIGN KEY ("workspace_id","exchange_rate_id") REFERENCES "public"."exchange_rates"("workspace_id","id") ON DELETE no action ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "journal_entry_lines" ADD CONSTRAINT "journal_entry_lines_department" FOREIGN KEY ("workspace_id","department_id") REFERENCES "public"."departments"("workspace_id","id") ON DELETE no action ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "journal_entry_lines" ADD CONSTRAINT "journal_entry_lines_project" FOREIGN KEY ("workspace_id","project_id") REFERENCES "public"."projects"("workspace_id","id") ON DELETE no action ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "journal_entry_lines" ADD CONSTRAINT "journal_entry_lines_partner" FOREIGN KEY ("workspace_id","partner_id") REFERENCES "public"."partners"("workspace_id","id") ON DELETE no action ON UPDATE no action;--> statement-breakpoint
CREATE UNIQUE INDEX "journal_entries_reversal" ON "journal_entries" USING btree ("workspace_id","reverses_entry_id") WHERE reverses_entry_id is not null;--> statement-breakpoint
CREATE UNIQUE INDEX "journal_entries_bank_transaction" ON "journal_entries" USING btree ("workspace_id","bank_transaction_id") WHERE bank_transaction_id is not null and status <> 'voided';--> statement-breakpoint
CREATE UNIQUE INDEX "journal_entries_origin" ON "journal_entries" USING btree ("workspace_id","origin_type","origin_id") WHERE origin_id is not null;--> statement-breakpoint
CREATE INDEX "journal_entry_lines_rate" ON "journal_entry_lines" USING btree ("workspace_id","exchange_rate_id") WHERE exchange_rate_id is not null;--> statement-breakpoint
-- Adds up what was written before, in all workspaces; a new database has no policies yet that would be in the way.
DO $$
DECLARE
  secured boolean := (SELECT relrowsecurity FROM pg_class WHERE oid = 'journal_entries'::regclass);
  name text;
  tables text[] := ARRAY['journal_entries', 'journal_entry_lines', 'journal_entry_counts'];
BEGIN
  IF secured THEN
    FOREACH name IN ARRAY tables LOOP EXECUTE format('ALTER TABLE %I NO FORCE ROW LEVEL SECURITY', name); END LOOP;
  END IF;
  INSERT INTO account_day_sums (workspace_id, day, account_id, kind, debit, credit)
  SELECT line.workspace_id, entry.entry_date, line.account_id, 'normal', sum(line.debit), sum(line.credit)
  FROM journal_entry_lines line
  JOIN journal_entries entry ON entry.workspace_id = line.workspace_id AND entry.id = line.entry_id
  WHERE entry.status = 'posted' GROUP BY 1, 2, 3;
  UPDATE journal_entry_counts kept SET total = (
    SELECT coalesce(sum(total_debit), 0) FROM journal_entries entry
    WHERE (entry.workspace_id, entry.entry_date, entry.status) = (kept.workspace_id, kept.entry_date, kept.status)
  );
  IF secured THEN
    FOREACH name IN ARRAY tables LOOP EXECUTE format('ALTER TABLE %I FORCE ROW LEVEL SECURITY', name); END LOOP;
  END IF;
END $$;
