CREATE TABLE "contract_attachments" (
	"workspace_id" uuid NOT NULL,
	"id" uuid NOT NULL,
	"contract_id" uuid NOT NULL,
	"file_url" text NOT NULL,
	"file_name" text NOT NULL,
	"mime_type" text,
	"created_by" uuid,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL,
	CONSTRAINT "contract_attachments_workspace_id_id_pk" PRIMARY KEY("workspace_id","id")
);
--> statement-breakpoint
CREATE TABLE "contract_numbers" (
	"workspace_id" uuid NOT NULL,
	"year" integer NOT NULL,
	"last" integer NOT NULL,
	CONSTRAINT "contract_numbers_workspace_id_year_pk" PRIMARY KEY("workspace_id","year")
);
--> statement-breakpoint
CREATE TABLE "contract_versions" (
	"workspace_id" uuid NOT NULL,
	"id" uuid NOT NULL,
	"contract_id" uuid NOT NULL,
	"version_no" integer NOT NULL,
	"version_type" text NOT NULL,
	"file_url" text,
	"file_name" text,
	"created_by" uuid,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL,
	CONSTRAINT "contract_versions_workspace_id_id_pk" PRIMARY KEY("workspace_id","id")
);
--> statement-breakpoint
CREATE TABLE "contracts" (
	"workspace_id" uuid NOT NULL,
	"id" uuid NOT NULL,
	"draft_id" uuid NOT NULL,
	"title" text NOT NULL,
	"contract_number" text,
	"contract_type" text NOT NULL,
	"party_a" text NOT NULL,
	"party_b" text NOT NULL,
	"counterparty_partner_id" uuid,
	"counterparty_credit_code" text,
	"counterparty_contact" text,
	"counterparty_phone" text,
	"contract_subject" text,
	"amount" bigint,
	"currency" text NOT NULL,
	"signed_date" date,
	"effective_date" date,
	"expiry_date" date,
	"auto_renewal" boolean NOT NULL,
	"renewal_notice_days" integer NOT NULL,
	"alert_days" integer[] NOT NULL,
	"status" text NOT NULL,
	"terminated_on" date,
	"remark" text,
	"file_url" text,
	"file_name" text,
	"extraction" jsonb NOT NULL,
	"created_by" uuid,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL,
	"updated_at" timestamp with time zone DEFAULT now() NOT NULL,
	CONSTRAINT "contracts_workspace_id_id_pk" PRIMARY KEY("workspace_id","id"),
	CONSTRAINT "contracts_amount" CHECK ("contracts"."amount" >= 0)
);
--> statement-breakpoint
CREATE TABLE "ingestion_batches" (
	"workspace_id" uuid NOT NULL,
	"id" uuid NOT NULL,
	"created_by" uuid,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL,
	CONSTRAINT "ingestion_batches_workspace_id_id_pk" PRIMARY KEY("workspace_id","id")
);
--> statement-breakpoint
CREATE TABLE "ingestion_items" (
	"workspace_id" uuid NOT NULL,
	"id" uuid NOT NULL,
	"batch_id" uuid NOT NULL,
	"position" integer NOT NULL,
	"file_url" text NOT NULL,
	"file_name" text NOT NULL,
	"mime_type" text,
	"status" text DEFAULT 'pending' NOT NULL,
	"plan_id" uuid,
	"draft" jsonb,
	"missing_fields" text[] DEFAULT '{}' NOT NULL,
	"warnings" text[] DEFAULT '{}' NOT NULL,
	"error_code" text,
	"is_retryable" boolean DEFAULT false NOT NULL,
	"finished_at" timestamp with time zone,
	CONSTRAINT "ingestion_items_workspace_id_id_pk" PRIMARY KEY("workspace_id","id")
);
--> statement-breakpoint
CREATE TABLE "contract_clauses" (
	"workspace_id" uuid NOT NULL,
	"digest" text NOT NULL,
	"position" integer NOT NULL,
	"place" text,
	"clause_type" text NOT NULL,
	"content" text NOT NULL,
	CONSTRAINT "contract_clauses_workspace_id_digest_position_pk" PRIMARY KEY("workspace_id","digest","position")
);
--> statement-breakpoint
CREATE TABLE "contract_reviews" (
	"workspace_id" uuid NOT NULL,
	"id" uuid NOT NULL,
	"contract_id" uuid,
	"file_url" text NOT NULL,
	"file_name" text NOT NULL,
	"digest" text NOT NULL,
	"perspective" text NOT NULL,
	"focus" text,
	"playbook_id" text,
	"status" text DEFAULT 'pending' NOT NULL,
	"contract_type" text,
	"may_hold_wages" boolean DEFAULT true NOT NULL,
	"summary" text,
	"risk_items" jsonb DEFAULT '[]'::jsonb NOT NULL,
	"missing_clauses" jsonb DEFAULT '[]'::jsonb NOT NULL,
	"suggestions" jsonb DEFAULT '[]'::jsonb NOT NULL,
	"risk_count" integer,
	"ai_confidence" real,
	"provider" text,
	"error_msg" text,
	"conversation" jsonb DEFAULT '[]'::jsonb NOT NULL,
	"confirmed_at" timestamp with time zone,
	"confirmed_by" uuid,
	"created_by" uuid,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL,
	CONSTRAINT "contract_reviews_workspace_id_id_pk" PRIMARY KEY("workspace_id","id")
);
--> statement-breakpoint
ALTER TABLE "contract_attachments" ADD CONSTRAINT "contract_attachments_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "contract_attachments" ADD CONSTRAINT "contract_attachments_created_by_users_id_fk" FOREIGN KEY ("created_by") REFERENCES "public"."users"("id") ON DELETE set null ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "contract_attachments" ADD CONSTRAINT "contract_attachments_contract" FOREIGN KEY ("workspace_id","contract_id") REFERENCES "public"."contracts"("workspace_id","id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "contract_numbers" ADD CONSTRAINT "contract_numbers_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "contract_versions" ADD CONSTRAINT "contract_versions_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "contract_versions" ADD CONSTRAINT "contract_versions_created_by_users_id_fk" FOREIGN KEY ("created_by") REFERENCES "public"."users"("id") ON DELETE set null ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "contract_versions" ADD CONSTRAINT "contract_versions_contract" FOREIGN KEY ("workspace_id","contract_id") REFERENCES "public"."contracts"("workspace_id","id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "contracts" ADD CONSTRAINT "contracts_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "contracts" ADD CONSTRAINT "contracts_created_by_users_id_fk" FOREIGN KEY ("created_by") REFERENCES "public"."users"("id") ON DELETE set null ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "ingestion_batches" ADD CONSTRAINT "ingestion_batches_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "ingestion_batches" ADD CONSTRAINT "ingestion_batches_created_by_users_id_fk" FOREIGN KEY ("created_by") REFERENCES "public"."users"("id") ON DELETE set null ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "ingestion_items" ADD CONSTRAINT "ingestion_items_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "ingestion_items" ADD CONSTRAINT "ingestion_items_batch" FOREIGN KEY ("workspace_id","batch_id") REFERENCES "public"."ingestion_batches"("workspace_id","id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "contract_clauses" ADD CONSTRAINT "contract_clauses_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "contract_reviews" ADD CONSTRAINT "contract_reviews_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "contract_reviews" ADD CONSTRAINT "contract_reviews_confirmed_by_users_id_fk" FOREIGN KEY ("confirmed_by") REFERENCES "public"."users"("id") ON DELETE set null ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "contract_reviews" ADD CONSTRAINT "contract_reviews_created_by_users_id_fk" FOREIGN KEY ("created_by") REFERENCES "public"."users"("id") ON DELETE set null ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "contract_reviews" ADD CONSTRAINT "contract_reviews_contract" FOREIGN KEY ("workspace_id","contract_id") REFERENCES "public"."contracts"("workspace_id","id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
CREATE UNIQUE INDEX "contract_attachments_file" ON "contract_attachments" USING btree ("workspace_id","contract_id","file_url");--> statement-breakpoint
CREATE UNIQUE INDEX "contract_versions_number" ON "contract_versions" USING btree ("workspace_id","contract_id","version_no");--> statement-breakpoint
CREATE UNIQUE INDEX "contracts_draft" ON "contracts" USING btree ("workspace_id","draft_id");--> statement-breakpoint
CREATE INDEX "contracts_newest" ON "contracts" USING btree ("workspace_id","created_at","id");--> statement-breakpoint
CREATE INDEX "contracts_end" ON "contracts" USING btree ("workspace_id","expiry_date") WHERE status = 'active';--> statement-breakpoint
CREATE INDEX "contracts_number" ON "contracts" USING btree ("workspace_id","contract_number");--> statement-breakpoint
CREATE INDEX "ingestion_batches_person" ON "ingestion_batches" USING btree ("workspace_id","created_by");--> statement-breakpoint
CREATE UNIQUE INDEX "ingestion_items_position" ON "ingestion_items" USING btree ("workspace_id","batch_id","position");--> statement-breakpoint
CREATE INDEX "contract_reviews_newest" ON "contract_reviews" USING btree ("workspace_id","created_at","id") WHERE contract_id is null;--> statement-breakpoint
CREATE INDEX "contract_reviews_digest" ON "contract_reviews" USING btree ("workspace_id","digest");--> statement-breakpoint
CREATE UNIQUE INDEX "contract_reviews_contract" ON "contract_reviews" USING btree ("workspace_id","contract_id");