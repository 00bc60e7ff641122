CREATE TABLE "tech_achievements" (
	"workspace_id" uuid NOT NULL,
	"id" uuid NOT NULL,
	"employee_id" uuid NOT NULL,
	"achievement_type" text NOT NULL,
	"achievement_name" text NOT NULL,
	"filing_date" date NOT NULL,
	"valuation_amount" bigint,
	"cash_reward_amount" bigint,
	"deferral_period" integer,
	"tax_treatment" text NOT NULL,
	"status" text DEFAULT 'draft' NOT NULL,
	"remark" text,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL,
	"updated_at" timestamp with time zone DEFAULT now() NOT NULL,
	CONSTRAINT "tech_achievements_workspace_id_id_pk" PRIMARY KEY("workspace_id","id")
);
--> statement-breakpoint
ALTER TABLE "tech_achievements" ADD CONSTRAINT "tech_achievements_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "tech_achievements" ADD CONSTRAINT "tech_achievements_employee" FOREIGN KEY ("workspace_id","employee_id") REFERENCES "public"."employees"("workspace_id","id") ON DELETE no action ON UPDATE no action;--> statement-breakpoint
CREATE INDEX "tech_achievements_newest" ON "tech_achievements" USING btree ("workspace_id","achievement_type","filing_date");