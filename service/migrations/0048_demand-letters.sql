CREATE TABLE "demand_letters" (
	"workspace_id" uuid NOT NULL,
	"id" uuid NOT NULL,
	"draft_id" uuid,
	"debtor_name" text NOT NULL,
	"debtor_address" text NOT NULL,
	"debt_reason" text NOT NULL,
	"contract_number" text NOT NULL,
	"invoice_number" text NOT NULL,
	"letter_number" smallint NOT NULL,
	"delivery_method" text NOT NULL,
	"principal" bigint NOT NULL,
	"interest" bigint NOT NULL,
	"payment_due_date" date,
	"limitation_deadline" date NOT NULL,
	"content" text NOT NULL,
	"written_by" uuid,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL,
	CONSTRAINT "demand_letters_workspace_id_id_pk" PRIMARY KEY("workspace_id","id")
);
--> statement-breakpoint
ALTER TABLE "demand_letters" ADD CONSTRAINT "demand_letters_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "demand_letters" ADD CONSTRAINT "demand_letters_written_by_users_id_fk" FOREIGN KEY ("written_by") REFERENCES "public"."users"("id") ON DELETE set null ON UPDATE no action;--> statement-breakpoint
CREATE UNIQUE INDEX "demand_letters_draft" ON "demand_letters" USING btree ("workspace_id","draft_id") WHERE draft_id is not null;