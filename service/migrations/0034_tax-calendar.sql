CREATE TABLE "former_taxpayer_types" (
	"workspace_id" uuid NOT NULL,
	"until_month" text NOT NULL,
	"taxpayer_type" text NOT NULL,
	CONSTRAINT "former_taxpayer_types_workspace_id_until_month_pk" PRIMARY KEY("workspace_id","until_month")
);
--> statement-breakpoint
CREATE TABLE "tax_calendar_configs" (
	"workspace_id" uuid NOT NULL,
	"id" uuid NOT NULL,
	"rule_id" text NOT NULL,
	"enabled" boolean DEFAULT true NOT NULL,
	"channels" text[] DEFAULT '{"in_app","email"}' NOT NULL,
	"remind_days" integer[] DEFAULT '{7,3,1}' NOT NULL,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL,
	CONSTRAINT "tax_calendar_configs_workspace_id_id_pk" PRIMARY KEY("workspace_id","id"),
	CONSTRAINT "tax_calendar_configs_rule" UNIQUE("workspace_id","rule_id")
);
--> statement-breakpoint
CREATE TABLE "tax_calendar_events" (
	"id" uuid PRIMARY KEY NOT NULL,
	"year" integer NOT NULL,
	"event_key" text NOT NULL,
	"display_name" text NOT NULL,
	"start_date" date NOT NULL,
	"end_date" date NOT NULL,
	"note" text,
	"source" text NOT NULL,
	CONSTRAINT "tax_calendar_events_key" UNIQUE("year","event_key")
);
--> statement-breakpoint
CREATE TABLE "tax_calendar_periods" (
	"id" uuid PRIMARY KEY NOT NULL,
	"year" integer NOT NULL,
	"month" integer NOT NULL,
	"due_date" date NOT NULL,
	"is_quarterly" boolean DEFAULT false NOT NULL,
	"note" text,
	"source" text NOT NULL,
	CONSTRAINT "tax_calendar_periods_month" UNIQUE("year","month")
);
--> statement-breakpoint
CREATE TABLE "tax_calendar_tasks" (
	"workspace_id" uuid NOT NULL,
	"id" uuid NOT NULL,
	"rule_id" text NOT NULL,
	"period" text NOT NULL,
	"due_date" date NOT NULL,
	"status" text DEFAULT 'pending' NOT NULL,
	"reminded" text,
	"done_by" uuid,
	"done_at" timestamp with time zone,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL,
	CONSTRAINT "tax_calendar_tasks_workspace_id_id_pk" PRIMARY KEY("workspace_id","id"),
	CONSTRAINT "tax_calendar_tasks_period" UNIQUE("workspace_id","rule_id","period")
);
--> statement-breakpoint
CREATE TABLE "user_custom_tasks" (
	"workspace_id" uuid NOT NULL,
	"id" uuid NOT NULL,
	"user_id" uuid NOT NULL,
	"title" text NOT NULL,
	"due_date" date NOT NULL,
	"description" text,
	"category" text NOT NULL,
	"priority" text NOT NULL,
	"status" text DEFAULT 'pending' NOT NULL,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL,
	CONSTRAINT "user_custom_tasks_workspace_id_id_pk" PRIMARY KEY("workspace_id","id")
);
--> statement-breakpoint
ALTER TABLE "former_taxpayer_types" ADD CONSTRAINT "former_taxpayer_types_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "tax_calendar_configs" ADD CONSTRAINT "tax_calendar_configs_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "tax_calendar_tasks" ADD CONSTRAINT "tax_calendar_tasks_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "tax_calendar_tasks" ADD CONSTRAINT "tax_calendar_tasks_done_by_users_id_fk" FOREIGN KEY ("done_by") REFERENCES "public"."users"("id") ON DELETE set null ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "user_custom_tasks" ADD CONSTRAINT "user_custom_tasks_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "user_custom_tasks" ADD CONSTRAINT "user_custom_tasks_user_id_users_id_fk" FOREIGN KEY ("user_id") REFERENCES "public"."users"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
CREATE INDEX "tax_calendar_tasks_due" ON "tax_calendar_tasks" USING btree ("workspace_id","due_date");--> statement-breakpoint
CREATE INDEX "tax_calendar_tasks_pending" ON "tax_calendar_tasks" USING btree ("status","due_date");--> statement-breakpoint
CREATE INDEX "user_custom_tasks_due" ON "user_custom_tasks" USING btree ("workspace_id","user_id","due_date");--> statement-breakpoint
insert into tax_calendar_periods (id, year, month, due_date, is_quarterly, note, source)
select gen_random_uuid(), 2026, month, due::date, month in (1, 4, 7, 10), '税总办征科函〔2025〕64号', 'official'
from (values (1, '2026-01-20'), (2, '2026-02-24'), (3, '2026-03-16'), (4, '2026-04-20'), (5, '2026-05-22'), (6, '2026-06-15'),
  (7, '2026-07-15'), (8, '2026-08-17'), (9, '2026-09-15'), (10, '2026-10-26'), (11, '2026-11-16'), (12, '2026-12-15')) announced (month, due);
