CREATE TABLE "rd_expenses" (
	"workspace_id" uuid NOT NULL,
	"id" uuid NOT NULL,
	"fiscal_year" integer NOT NULL,
	"quarter" integer,
	"personnel_cost" bigint NOT NULL,
	"direct_cost" bigint NOT NULL,
	"depreciation_cost" bigint NOT NULL,
	"intangible_asset_cost" bigint NOT NULL,
	"design_cost" bigint NOT NULL,
	"other_cost" bigint NOT NULL,
	"total" bigint NOT NULL,
	"rate" numeric NOT NULL,
	"super_deduction" bigint NOT NULL,
	"status" text DEFAULT 'draft' NOT NULL,
	"created_by" uuid,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL,
	"confirmed_by" uuid,
	"confirmed_at" timestamp with time zone,
	CONSTRAINT "rd_expenses_workspace_id_id_pk" PRIMARY KEY("workspace_id","id"),
	CONSTRAINT "rd_expenses_quarter" CHECK ("rd_expenses"."quarter" between 1 and 4)
);
--> statement-breakpoint
CREATE TABLE "tax_loss_uses" (
	"workspace_id" uuid NOT NULL,
	"loss_id" uuid NOT NULL,
	"return_id" uuid NOT NULL,
	"amount" bigint NOT NULL,
	CONSTRAINT "tax_loss_uses_workspace_id_loss_id_return_id_pk" PRIMARY KEY("workspace_id","loss_id","return_id")
);
--> statement-breakpoint
CREATE TABLE "tax_losses" (
	"workspace_id" uuid NOT NULL,
	"id" uuid NOT NULL,
	"loss_year" integer NOT NULL,
	"amount" bigint NOT NULL,
	"expiry_year" integer NOT NULL,
	"notes" text,
	"created_by" uuid,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL,
	CONSTRAINT "tax_losses_workspace_id_id_pk" PRIMARY KEY("workspace_id","id")
);
--> statement-breakpoint
ALTER TABLE "rd_expenses" ADD CONSTRAINT "rd_expenses_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "rd_expenses" ADD CONSTRAINT "rd_expenses_created_by_users_id_fk" FOREIGN KEY ("created_by") REFERENCES "public"."users"("id") ON DELETE set null ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "rd_expenses" ADD CONSTRAINT "rd_expenses_confirmed_by_users_id_fk" FOREIGN KEY ("confirmed_by") REFERENCES "public"."users"("id") ON DELETE set null ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "tax_loss_uses" ADD CONSTRAINT "tax_loss_uses_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "tax_loss_uses" ADD CONSTRAINT "tax_loss_uses_loss" FOREIGN KEY ("workspace_id","loss_id") REFERENCES "public"."tax_losses"("workspace_id","id") ON DELETE no action ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "tax_loss_uses" ADD CONSTRAINT "tax_loss_uses_return" FOREIGN KEY ("workspace_id","return_id") REFERENCES "public"."tax_filing_forms"("workspace_id","id") ON DELETE no action ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "tax_losses" ADD CONSTRAINT "tax_losses_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "tax_losses" ADD CONSTRAINT "tax_losses_created_by_users_id_fk" FOREIGN KEY ("created_by") REFERENCES "public"."users"("id") ON DELETE set null ON UPDATE no action;--> statement-breakpoint
CREATE INDEX "rd_expenses_year" ON "rd_expenses" USING btree ("workspace_id","fiscal_year");--> statement-breakpoint
CREATE UNIQUE INDEX "tax_losses_year" ON "tax_losses" USING btree ("workspace_id","loss_year");