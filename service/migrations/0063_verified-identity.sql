DROP INDEX "workspaces_credit_code";--> statement-breakpoint
ALTER TABLE "workspace_verifications" ADD COLUMN "examined" jsonb;--> statement-breakpoint
ALTER TABLE "workspace_verifications" ADD COLUMN "ended_at" timestamp with time zone;--> statement-breakpoint
CREATE INDEX "workspaces_credit_code" ON "workspaces" USING btree ("unified_social_credit_code");