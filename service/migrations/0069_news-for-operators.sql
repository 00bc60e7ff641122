CREATE TABLE "operator_arrivals" (
	"id" uuid PRIMARY KEY NOT NULL,
	"type" text NOT NULL
);
--> statement-breakpoint
-- What operators haven't been mailed of yet still reaches them.
insert into operator_arrivals (id, type) select id, 'inquiry_received' from inquiries where mailed_at is null;--> statement-breakpoint
update jobs set kind = 'mail to operators', key = null,
  input = '{"access": "inquiries:manage", "type": "inquiry_received", "what": "新的合作需求", "act": "请尽快联系"}'
  where kind = 'mail of inquiries';--> statement-breakpoint
ALTER TABLE "inquiries" DROP COLUMN "mailed_at";
