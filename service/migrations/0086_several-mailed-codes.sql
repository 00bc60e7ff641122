ALTER TABLE "mail_codes" DROP CONSTRAINT "mail_codes_purpose_address_pk";--> statement-breakpoint
ALTER TABLE "mail_codes" ADD CONSTRAINT "mail_codes_purpose_address_code_hash_pk" PRIMARY KEY("purpose","address","code_hash");--> statement-breakpoint
ALTER TABLE "mail_codes" DROP COLUMN "tries";