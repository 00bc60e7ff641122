CREATE TABLE "algorithm_appeals" (
	"workspace_id" uuid NOT NULL,
	"id" uuid NOT NULL,
	"user_id" uuid,
	"appeal_type" text NOT NULL,
	"subject" text NOT NULL,
	"description" text NOT NULL,
	"expected_result" text,
	"actual_result" text,
	"conversation_id" uuid,
	"entry_id" uuid,
	"status" text DEFAULT 'pending' NOT NULL,
	"priority" text NOT NULL,
	"resolution" text,
	"admin_notes" text,
	"resolved_by" uuid,
	"resolved_at" timestamp with time zone,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL,
	CONSTRAINT "algorithm_appeals_workspace_id_id_pk" PRIMARY KEY("workspace_id","id")
);
--> statement-breakpoint
ALTER TABLE "algorithm_appeals" ADD CONSTRAINT "algorithm_appeals_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "algorithm_appeals" ADD CONSTRAINT "algorithm_appeals_user_id_users_id_fk" FOREIGN KEY ("user_id") REFERENCES "public"."users"("id") ON DELETE set null ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "algorithm_appeals" ADD CONSTRAINT "algorithm_appeals_resolved_by_users_id_fk" FOREIGN KEY ("resolved_by") REFERENCES "public"."users"("id") ON DELETE set null ON UPDATE no action;--> statement-breakpoint
CREATE INDEX "algorithm_appeals_queue" ON "algorithm_appeals" USING btree ("status","created_at");