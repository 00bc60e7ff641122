CREATE TABLE "period_task_visits" (
	"workspace_id" uuid NOT NULL,
	"period_id" uuid NOT NULL,
	"task" text NOT NULL,
	"visited_by" uuid,
	"visited_at" timestamp with time zone NOT NULL,
	CONSTRAINT "period_task_visits_workspace_id_period_id_task_pk" PRIMARY KEY("workspace_id","period_id","task")
);
--> statement-breakpoint
ALTER TABLE "period_task_visits" ADD CONSTRAINT "period_task_visits_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "period_task_visits" ADD CONSTRAINT "period_task_visits_visited_by_users_id_fk" FOREIGN KEY ("visited_by") REFERENCES "public"."users"("id") ON DELETE set null ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "period_task_visits" ADD CONSTRAINT "period_task_visits_period" FOREIGN KEY ("workspace_id","period_id") REFERENCES "public"."accounting_periods"("workspace_id","id") ON DELETE cascade ON UPDATE no action;