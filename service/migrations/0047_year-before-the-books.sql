ALTER TABLE "opening_balances" ADD COLUMN "year_debit" bigint DEFAULT 0 NOT NULL;--> statement-breakpoint
ALTER TABLE "opening_balances" ADD COLUMN "year_credit" bigint DEFAULT 0 NOT NULL;