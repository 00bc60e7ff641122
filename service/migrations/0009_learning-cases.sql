CREATE TABLE "learning_cases" (
	"workspace_id" uuid NOT NULL,
	"id" uuid NOT NULL,
	"entry_id" uuid NOT NULL,
	"summary" text NOT NULL,
	"source_action" text NOT NULL,
	"lifecycle_state" text NOT NULL,
	"embedding" real[],
	"embedding_model" text,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL,
	CONSTRAINT "learning_cases_workspace_id_id_pk" PRIMARY KEY("workspace_id","id")
);
--> statement-breakpoint
ALTER TABLE "learning_cases" ADD CONSTRAINT "learning_cases_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "learning_cases" ADD CONSTRAINT "learning_cases_voucher" FOREIGN KEY ("workspace_id","entry_id") REFERENCES "public"."journal_entries"("workspace_id","id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
CREATE UNIQUE INDEX "learning_cases_entry" ON "learning_cases" USING btree ("workspace_id","entry_id");--> statement-breakpoint
CREATE INDEX "learning_cases_active" ON "learning_cases" USING btree ("workspace_id","id") WHERE lifecycle_state = 'active';