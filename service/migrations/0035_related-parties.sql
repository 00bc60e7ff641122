CREATE TABLE "data_transfers" (
	"workspace_id" uuid NOT NULL,
	"id" uuid NOT NULL,
	"origin_jurisdiction" text NOT NULL,
	"destination_jurisdiction" text NOT NULL,
	"recipient_name" text NOT NULL,
	"purpose" text NOT NULL,
	"data_categories" text[] NOT NULL,
	"legal_basis_reference" text NOT NULL,
	"minimization_note" text NOT NULL,
	"status" text DEFAULT 'draft' NOT NULL,
	"created_by" uuid,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL,
	"reviewed_by" uuid,
	"reviewed_at" timestamp with time zone,
	"approved_by" uuid,
	"approved_at" timestamp with time zone,
	CONSTRAINT "data_transfers_workspace_id_id_pk" PRIMARY KEY("workspace_id","id")
);
--> statement-breakpoint
CREATE TABLE "balance_statements" (
	"workspace_id" uuid NOT NULL,
	"link_id" uuid NOT NULL,
	"statement_period" date NOT NULL,
	"currency" text NOT NULL,
	"closing_amount" bigint NOT NULL,
	"fingerprint" text NOT NULL,
	"created_by" uuid,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL,
	CONSTRAINT "balance_statements_of_a_day" PRIMARY KEY("workspace_id","link_id","statement_period","currency")
);
--> statement-breakpoint
CREATE TABLE "controlled_transactions" (
	"workspace_id" uuid NOT NULL,
	"id" uuid NOT NULL,
	"party_id" uuid NOT NULL,
	"transaction_category" text NOT NULL,
	"direction" text NOT NULL,
	"accounting_period" date NOT NULL,
	"currency" text NOT NULL,
	"amount" bigint NOT NULL,
	"pricing_method" text,
	"pricing_basis" jsonb NOT NULL,
	"review_status" text DEFAULT 'draft' NOT NULL,
	"created_by" uuid,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL,
	CONSTRAINT "controlled_transactions_workspace_id_id_pk" PRIMARY KEY("workspace_id","id")
);
--> statement-breakpoint
CREATE TABLE "party_links" (
	"workspace_id" uuid NOT NULL,
	"id" uuid NOT NULL,
	"party_id" uuid,
	"counterpart_id" uuid,
	"linked_at" timestamp with time zone,
	"token_hash" text,
	"expires_at" timestamp with time zone,
	"created_by" uuid,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL,
	CONSTRAINT "party_links_workspace_id_id_pk" PRIMARY KEY("workspace_id","id"),
	CONSTRAINT "party_links_token" UNIQUE("token_hash")
);
--> statement-breakpoint
CREATE TABLE "related_parties" (
	"workspace_id" uuid NOT NULL,
	"id" uuid NOT NULL,
	"legal_name" text NOT NULL,
	"registration_identifier" text,
	"jurisdiction_code" text NOT NULL,
	"relationship_type" text NOT NULL,
	"ownership_percentage" numeric(7, 4),
	"effective_from" date,
	"status" text DEFAULT 'active' NOT NULL,
	"created_by" uuid,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL,
	CONSTRAINT "related_parties_workspace_id_id_pk" PRIMARY KEY("workspace_id","id")
);
--> statement-breakpoint
CREATE TABLE "transaction_evidence" (
	"workspace_id" uuid NOT NULL,
	"id" uuid NOT NULL,
	"transaction_id" uuid NOT NULL,
	"source_type" text NOT NULL,
	"source_id" uuid NOT NULL,
	"retention_until" date NOT NULL,
	"content_sha256" text NOT NULL,
	"created_by" uuid,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL,
	CONSTRAINT "transaction_evidence_workspace_id_id_pk" PRIMARY KEY("workspace_id","id"),
	CONSTRAINT "transaction_evidence_source" UNIQUE("workspace_id","transaction_id","source_type","source_id")
);
--> statement-breakpoint
ALTER TABLE "data_transfers" ADD CONSTRAINT "data_transfers_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "data_transfers" ADD CONSTRAINT "data_transfers_created_by_users_id_fk" FOREIGN KEY ("created_by") REFERENCES "public"."users"("id") ON DELETE set null ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "data_transfers" ADD CONSTRAINT "data_transfers_reviewed_by_users_id_fk" FOREIGN KEY ("reviewed_by") REFERENCES "public"."users"("id") ON DELETE set null ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "data_transfers" ADD CONSTRAINT "data_transfers_approved_by_users_id_fk" FOREIGN KEY ("approved_by") REFERENCES "public"."users"("id") ON DELETE set null ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "balance_statements" ADD CONSTRAINT "balance_statements_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "balance_statements" ADD CONSTRAINT "balance_statements_created_by_users_id_fk" FOREIGN KEY ("created_by") REFERENCES "public"."users"("id") ON DELETE set null ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "balance_statements" ADD CONSTRAINT "balance_statements_link" FOREIGN KEY ("workspace_id","link_id") REFERENCES "public"."party_links"("workspace_id","id") ON DELETE no action ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "controlled_transactions" ADD CONSTRAINT "controlled_transactions_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "controlled_transactions" ADD CONSTRAINT "controlled_transactions_created_by_users_id_fk" FOREIGN KEY ("created_by") REFERENCES "public"."users"("id") ON DELETE set null ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "controlled_transactions" ADD CONSTRAINT "controlled_transactions_party" FOREIGN KEY ("workspace_id","party_id") REFERENCES "public"."related_parties"("workspace_id","id") ON DELETE no action ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "party_links" ADD CONSTRAINT "party_links_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "party_links" ADD CONSTRAINT "party_links_created_by_users_id_fk" FOREIGN KEY ("created_by") REFERENCES "public"."users"("id") ON DELETE set null ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "party_links" ADD CONSTRAINT "party_links_party" FOREIGN KEY ("workspace_id","party_id") REFERENCES "public"."related_parties"("workspace_id","id") ON DELETE no action ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "related_parties" ADD CONSTRAINT "related_parties_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "related_parties" ADD CONSTRAINT "related_parties_created_by_users_id_fk" FOREIGN KEY ("created_by") REFERENCES "public"."users"("id") ON DELETE set null ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "transaction_evidence" ADD CONSTRAINT "transaction_evidence_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "transaction_evidence" ADD CONSTRAINT "transaction_evidence_created_by_users_id_fk" FOREIGN KEY ("created_by") REFERENCES "public"."users"("id") ON DELETE set null ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "transaction_evidence" ADD CONSTRAINT "transaction_evidence_transaction" FOREIGN KEY ("workspace_id","transaction_id") REFERENCES "public"."controlled_transactions"("workspace_id","id") ON DELETE no action ON UPDATE no action;--> statement-breakpoint
CREATE INDEX "data_transfers_newest" ON "data_transfers" USING btree ("workspace_id","created_at","id");--> statement-breakpoint
CREATE INDEX "controlled_transactions_newest" ON "controlled_transactions" USING btree ("workspace_id","accounting_period","id");--> statement-breakpoint
CREATE UNIQUE INDEX "party_links_invitation" ON "party_links" USING btree ("workspace_id","party_id") WHERE counterpart_id is null;