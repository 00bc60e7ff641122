CREATE TABLE "tax_correction_events" (
	"workspace_id" uuid NOT NULL,
	"id" uuid NOT NULL,
	"task_id" uuid NOT NULL,
	"type" text NOT NULL,
	"version" integer NOT NULL,
	"user_id" uuid,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL,
	CONSTRAINT "tax_correction_events_workspace_id_id_pk" PRIMARY KEY("workspace_id","id")
);
--> statement-breakpoint
CREATE TABLE "tax_correction_steps" (
	"workspace_id" uuid NOT NULL,
	"task_id" uuid NOT NULL,
	"round" integer NOT NULL,
	"position" integer NOT NULL,
	"action_id" text NOT NULL,
	"step" jsonb NOT NULL,
	"status" text DEFAULT 'queued' NOT NULL,
	"idempotency_key" text NOT NULL,
	"blocker" text,
	"repeats" integer[] DEFAULT '{}' NOT NULL,
	"before_screenshot" text,
	"after_screenshot" text,
	"shown" jsonb,
	CONSTRAINT "tax_correction_steps_workspace_id_task_id_round_position_pk" PRIMARY KEY("workspace_id","task_id","round","position")
);
--> statement-breakpoint
CREATE TABLE "tax_correction_tasks" (
	"workspace_id" uuid NOT NULL,
	"id" uuid NOT NULL,
	"fiscal_year" integer NOT NULL,
	"status" text DEFAULT 'IMPORTING' NOT NULL,
	"version" integer DEFAULT 1 NOT NULL,
	"source" jsonb,
	"workbook" jsonb,
	"round" integer DEFAULT 0 NOT NULL,
	"position" integer,
	"handoff" text,
	"run" jsonb,
	"observation" jsonb,
	"disclosure" jsonb,
	"authorized_at" timestamp with time zone,
	"authorized_by" uuid,
	"receipt" jsonb,
	"acceptance" jsonb,
	"is_quarterly_open" boolean,
	"snapshot_id" uuid,
	"created_by" uuid,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL,
	CONSTRAINT "tax_correction_tasks_workspace_id_id_pk" PRIMARY KEY("workspace_id","id")
);
--> statement-breakpoint
ALTER TABLE "tax_correction_events" ADD CONSTRAINT "tax_correction_events_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "tax_correction_events" ADD CONSTRAINT "tax_correction_events_task" FOREIGN KEY ("workspace_id","task_id") REFERENCES "public"."tax_correction_tasks"("workspace_id","id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "tax_correction_steps" ADD CONSTRAINT "tax_correction_steps_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "tax_correction_steps" ADD CONSTRAINT "tax_correction_steps_task" FOREIGN KEY ("workspace_id","task_id") REFERENCES "public"."tax_correction_tasks"("workspace_id","id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "tax_correction_tasks" ADD CONSTRAINT "tax_correction_tasks_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "tax_correction_tasks" ADD CONSTRAINT "tax_correction_tasks_authorized_by_users_id_fk" FOREIGN KEY ("authorized_by") REFERENCES "public"."users"("id") ON DELETE set null ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "tax_correction_tasks" ADD CONSTRAINT "tax_correction_tasks_created_by_users_id_fk" FOREIGN KEY ("created_by") REFERENCES "public"."users"("id") ON DELETE set null ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "tax_correction_tasks" ADD CONSTRAINT "tax_correction_tasks_snapshot" FOREIGN KEY ("workspace_id","snapshot_id") REFERENCES "public"."audit_snapshots"("workspace_id","id") ON DELETE no action ON UPDATE no action;--> statement-breakpoint
CREATE INDEX "tax_correction_events_order" ON "tax_correction_events" USING btree ("workspace_id","task_id","version","id");--> statement-breakpoint
CREATE UNIQUE INDEX "tax_correction_steps_key" ON "tax_correction_steps" USING btree ("workspace_id","idempotency_key");--> statement-breakpoint
CREATE UNIQUE INDEX "tax_correction_tasks_living" ON "tax_correction_tasks" USING btree ("workspace_id","fiscal_year") WHERE status not in ('NEEDS_CORRECTION', 'ARCHIVED');--> statement-breakpoint
CREATE INDEX "tax_correction_tasks_newest" ON "tax_correction_tasks" USING btree ("workspace_id","created_at","id");