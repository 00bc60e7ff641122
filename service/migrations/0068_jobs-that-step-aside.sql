ALTER TABLE "jobs" ADD COLUMN "is_aside" boolean DEFAULT false NOT NULL;--> statement-breakpoint
CREATE INDEX "jobs_held" ON "jobs" USING btree ("company_id") WHERE holder is not null;