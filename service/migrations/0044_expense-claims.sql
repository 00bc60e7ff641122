CREATE TABLE "expense_approvals" (
	"workspace_id" uuid NOT NULL,
	"id" uuid NOT NULL,
	"claim_id" uuid NOT NULL,
	"action" text NOT NULL,
	"comment" text,
	"user_id" uuid NOT NULL,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL,
	CONSTRAINT "expense_approvals_workspace_id_id_pk" PRIMARY KEY("workspace_id","id")
);
--> statement-breakpoint
CREATE TABLE "expense_categories" (
	"workspace_id" uuid NOT NULL,
	"id" uuid NOT NULL,
	"name" text NOT NULL,
	"display_name" text NOT NULL,
	"account" text NOT NULL,
	"position" integer NOT NULL,
	CONSTRAINT "expense_categories_workspace_id_id_pk" PRIMARY KEY("workspace_id","id")
);
--> statement-breakpoint
CREATE TABLE "expense_claim_numbers" (
	"workspace_id" uuid NOT NULL,
	"month" text NOT NULL,
	"last" integer NOT NULL,
	CONSTRAINT "expense_claim_numbers_workspace_id_month_pk" PRIMARY KEY("workspace_id","month")
);
--> statement-breakpoint
CREATE TABLE "expense_claims" (
	"workspace_id" uuid NOT NULL,
	"id" uuid NOT NULL,
	"claim_number" text NOT NULL,
	"title" text NOT NULL,
	"description" text,
	"department" text,
	"total_amount" bigint NOT NULL,
	"currency" text NOT NULL,
	"status" text DEFAULT 'draft' NOT NULL,
	"reject_reason" text,
	"created_by" uuid NOT NULL,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL,
	"submitted_at" timestamp with time zone,
	"approved_at" timestamp with time zone,
	"reimbursed_at" timestamp with time zone,
	"journal_entry_id" uuid,
	CONSTRAINT "expense_claims_workspace_id_id_pk" PRIMARY KEY("workspace_id","id"),
	CONSTRAINT "expense_claims_total" CHECK ("expense_claims"."total_amount" > 0)
);
--> statement-breakpoint
CREATE TABLE "expense_items" (
	"workspace_id" uuid NOT NULL,
	"id" uuid NOT NULL,
	"claim_id" uuid NOT NULL,
	"position" integer NOT NULL,
	"category_id" uuid NOT NULL,
	"expense_date" date NOT NULL,
	"amount" bigint NOT NULL,
	"description" text,
	"invoice_number" text,
	"attachment_urls" text[] DEFAULT '{}' NOT NULL,
	"invoice_metadata" jsonb,
	"ai_suggested_category_id" uuid,
	"ai_confidence" real,
	"ai_reasoning" text,
	CONSTRAINT "expense_items_workspace_id_id_pk" PRIMARY KEY("workspace_id","id")
);
--> statement-breakpoint
ALTER TABLE "expense_approvals" ADD CONSTRAINT "expense_approvals_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "expense_approvals" ADD CONSTRAINT "expense_approvals_user_id_users_id_fk" FOREIGN KEY ("user_id") REFERENCES "public"."users"("id") ON DELETE no action ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "expense_approvals" ADD CONSTRAINT "expense_approvals_claim_fk" FOREIGN KEY ("workspace_id","claim_id") REFERENCES "public"."expense_claims"("workspace_id","id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "expense_categories" ADD CONSTRAINT "expense_categories_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "expense_claim_numbers" ADD CONSTRAINT "expense_claim_numbers_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "expense_claims" ADD CONSTRAINT "expense_claims_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "expense_claims" ADD CONSTRAINT "expense_claims_created_by_users_id_fk" FOREIGN KEY ("created_by") REFERENCES "public"."users"("id") ON DELETE no action ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "expense_claims" ADD CONSTRAINT "expense_claims_voucher" FOREIGN KEY ("workspace_id","journal_entry_id") REFERENCES "public"."journal_entries"("workspace_id","id") ON DELETE no action ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "expense_items" ADD CONSTRAINT "expense_items_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "expense_items" ADD CONSTRAINT "expense_items_claim" FOREIGN KEY ("workspace_id","claim_id") REFERENCES "public"."expense_claims"("workspace_id","id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "expense_items" ADD CONSTRAINT "expense_items_category" FOREIGN KEY ("workspace_id","category_id") REFERENCES "public"."expense_categories"("workspace_id","id") ON DELETE no action ON UPDATE no action;--> statement-breakpoint
CREATE INDEX "expense_approvals_claim" ON "expense_approvals" USING btree ("workspace_id","claim_id","id");--> statement-breakpoint
CREATE UNIQUE INDEX "expense_categories_name" ON "expense_categories" USING btree ("workspace_id","name");--> statement-breakpoint
CREATE UNIQUE INDEX "expense_claims_number" ON "expense_claims" USING btree ("workspace_id","claim_number");--> statement-breakpoint
CREATE INDEX "expense_claims_status" ON "expense_claims" USING btree ("workspace_id","status","id");--> statement-breakpoint
CREATE INDEX "expense_claims_applicant" ON "expense_claims" USING btree ("workspace_id","created_by","id");--> statement-breakpoint
CREATE UNIQUE INDEX "expense_items_position" ON "expense_items" USING btree ("workspace_id","claim_id","position");--> statement-breakpoint
CREATE INDEX "expense_items_invoice" ON "expense_items" USING btree ("workspace_id","invoice_number") WHERE invoice_number is not null;