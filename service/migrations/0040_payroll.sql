CREATE TABLE "employees" (
	"workspace_id" uuid NOT NULL,
	"id" uuid NOT NULL,
	"name" text NOT NULL,
	"id_card_type" text DEFAULT '居民身份证' NOT NULL,
	"id_card_no" text,
	"mobile_phone" text,
	"department" text,
	"position" text,
	"employment_type" text DEFAULT 'employee' NOT NULL,
	"hire_date" date NOT NULL,
	"leave_date" date,
	"nationality" text DEFAULT 'CHN' NOT NULL,
	"is_resident" boolean DEFAULT true NOT NULL,
	"monthly_special_deduction" bigint DEFAULT 0 NOT NULL,
	"is_cumulative" boolean DEFAULT true NOT NULL,
	"opening_cumulative_taxable" bigint DEFAULT 0 NOT NULL,
	"opening_cumulative_tax" bigint DEFAULT 0 NOT NULL,
	"status" text DEFAULT 'active' NOT NULL,
	"remark" text,
	"linked_user_id" uuid,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL,
	"updated_at" timestamp with time zone DEFAULT now() NOT NULL,
	CONSTRAINT "employees_workspace_id_id_pk" PRIMARY KEY("workspace_id","id")
);
--> statement-breakpoint
CREATE TABLE "iit_filings" (
	"workspace_id" uuid NOT NULL,
	"id" uuid NOT NULL,
	"period" text NOT NULL,
	"status" text DEFAULT 'pending' NOT NULL,
	"filed_at" date,
	"remark" text,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL,
	"updated_at" timestamp with time zone DEFAULT now() NOT NULL,
	CONSTRAINT "iit_filings_workspace_id_id_pk" PRIMARY KEY("workspace_id","id")
);
--> statement-breakpoint
CREATE TABLE "iit_payments" (
	"workspace_id" uuid NOT NULL,
	"id" uuid NOT NULL,
	"filing_id" uuid NOT NULL,
	"day" date NOT NULL,
	"amount" bigint NOT NULL,
	"posting_id" uuid NOT NULL,
	"taken_back_at" timestamp with time zone,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL,
	CONSTRAINT "iit_payments_workspace_id_id_pk" PRIMARY KEY("workspace_id","id")
);
--> statement-breakpoint
CREATE TABLE "income_postings" (
	"workspace_id" uuid NOT NULL,
	"id" uuid NOT NULL,
	"kind" text NOT NULL,
	"period" text NOT NULL,
	"entry_id" uuid,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL,
	CONSTRAINT "income_postings_workspace_id_id_pk" PRIMARY KEY("workspace_id","id")
);
--> statement-breakpoint
CREATE TABLE "labor_contracts" (
	"workspace_id" uuid NOT NULL,
	"id" uuid NOT NULL,
	"draft_id" text,
	"employee_id" uuid,
	"employee_name" text NOT NULL,
	"id_card_no" text,
	"contract_type" text NOT NULL,
	"position" text DEFAULT '' NOT NULL,
	"monthly_salary" bigint DEFAULT 0 NOT NULL,
	"start_date" date NOT NULL,
	"end_date" date,
	"terminated_on" date,
	"content" text DEFAULT '' NOT NULL,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL,
	"updated_at" timestamp with time zone DEFAULT now() NOT NULL,
	CONSTRAINT "labor_contracts_workspace_id_id_pk" PRIMARY KEY("workspace_id","id")
);
--> statement-breakpoint
CREATE TABLE "labor_persons" (
	"workspace_id" uuid NOT NULL,
	"id" uuid NOT NULL,
	"name" text NOT NULL,
	"id_card_no" text,
	"bank_name" text,
	"bank_account" text,
	"bank_institution_code" text,
	"bank_branch_code" text,
	"bank_branch_name" text,
	"status" text DEFAULT 'active' NOT NULL,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL,
	"updated_at" timestamp with time zone DEFAULT now() NOT NULL,
	CONSTRAINT "labor_persons_workspace_id_id_pk" PRIMARY KEY("workspace_id","id")
);
--> statement-breakpoint
CREATE TABLE "payroll_records" (
	"workspace_id" uuid NOT NULL,
	"id" uuid NOT NULL,
	"employee_id" uuid NOT NULL,
	"period" text NOT NULL,
	"gross_salary" bigint NOT NULL,
	"social_insurance" bigint DEFAULT 0 NOT NULL,
	"housing_fund" bigint DEFAULT 0 NOT NULL,
	"other_deduction" bigint DEFAULT 0 NOT NULL,
	"special_deduction" bigint DEFAULT 0 NOT NULL,
	"is_special_typed" boolean DEFAULT false NOT NULL,
	"taxable_income" bigint DEFAULT 0 NOT NULL,
	"income_tax" bigint DEFAULT 0 NOT NULL,
	"net_salary" bigint DEFAULT 0 NOT NULL,
	"status" text DEFAULT 'draft' NOT NULL,
	"posting_id" uuid,
	"remark" text,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL,
	"updated_at" timestamp with time zone DEFAULT now() NOT NULL,
	CONSTRAINT "payroll_records_workspace_id_id_pk" PRIMARY KEY("workspace_id","id")
);
--> statement-breakpoint
CREATE TABLE "tax_deductions" (
	"workspace_id" uuid NOT NULL,
	"id" uuid NOT NULL,
	"employee_id" uuid NOT NULL,
	"source" text NOT NULL,
	"deduction_type" text NOT NULL,
	"monthly_amount" bigint NOT NULL,
	"annual_limit" bigint,
	"details" jsonb DEFAULT '{}'::jsonb NOT NULL,
	"start_date" date NOT NULL,
	"end_date" date,
	"is_cancelled" boolean DEFAULT false NOT NULL,
	"remark" text,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL,
	"updated_at" timestamp with time zone DEFAULT now() NOT NULL,
	CONSTRAINT "tax_deductions_workspace_id_id_pk" PRIMARY KEY("workspace_id","id")
);
--> statement-breakpoint
CREATE TABLE "withheld_income" (
	"workspace_id" uuid NOT NULL,
	"id" uuid NOT NULL,
	"kind" text NOT NULL,
	"employee_id" uuid,
	"labor_person_id" uuid,
	"payee_name" text,
	"id_card_no" text,
	"day" date,
	"period" text NOT NULL,
	"gross_amount" bigint NOT NULL,
	"taxable_income" bigint DEFAULT 0 NOT NULL,
	"income_tax" bigint DEFAULT 0 NOT NULL,
	"net_payment" bigint DEFAULT 0 NOT NULL,
	"details" jsonb DEFAULT '{}'::jsonb NOT NULL,
	"status" text DEFAULT 'draft' NOT NULL,
	"posting_id" uuid,
	"remark" text,
	"created_at" timestamp with time zone DEFAULT now() NOT NULL,
	"updated_at" timestamp with time zone DEFAULT now() NOT NULL,
	CONSTRAINT "withheld_income_workspace_id_id_pk" PRIMARY KEY("workspace_id","id")
);
--> statement-breakpoint
ALTER TABLE "employees" ADD CONSTRAINT "employees_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "employees" ADD CONSTRAINT "employees_linked_user_id_users_id_fk" FOREIGN KEY ("linked_user_id") REFERENCES "public"."users"("id") ON DELETE no action ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "iit_filings" ADD CONSTRAINT "iit_filings_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "iit_payments" ADD CONSTRAINT "iit_payments_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "iit_payments" ADD CONSTRAINT "iit_payments_of_filing" FOREIGN KEY ("workspace_id","filing_id") REFERENCES "public"."iit_filings"("workspace_id","id") ON DELETE no action ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "iit_payments" ADD CONSTRAINT "iit_payments_posting" FOREIGN KEY ("workspace_id","posting_id") REFERENCES "public"."income_postings"("workspace_id","id") ON DELETE no action ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "income_postings" ADD CONSTRAINT "income_postings_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "income_postings" ADD CONSTRAINT "income_postings_voucher" FOREIGN KEY ("workspace_id","entry_id") REFERENCES "public"."journal_entries"("workspace_id","id") ON DELETE no action ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "labor_contracts" ADD CONSTRAINT "labor_contracts_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "labor_contracts" ADD CONSTRAINT "labor_contracts_employee" FOREIGN KEY ("workspace_id","employee_id") REFERENCES "public"."employees"("workspace_id","id") ON DELETE no action ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "labor_persons" ADD CONSTRAINT "labor_persons_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "payroll_records" ADD CONSTRAINT "payroll_records_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "payroll_records" ADD CONSTRAINT "payroll_records_employee" FOREIGN KEY ("workspace_id","employee_id") REFERENCES "public"."employees"("workspace_id","id") ON DELETE no action ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "payroll_records" ADD CONSTRAINT "payroll_records_of_posting" FOREIGN KEY ("workspace_id","posting_id") REFERENCES "public"."income_postings"("workspace_id","id") ON DELETE no action ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "tax_deductions" ADD CONSTRAINT "tax_deductions_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "tax_deductions" ADD CONSTRAINT "tax_deductions_of_employee" FOREIGN KEY ("workspace_id","employee_id") REFERENCES "public"."employees"("workspace_id","id") ON DELETE no action ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "withheld_income" ADD CONSTRAINT "withheld_income_workspace_id_workspaces_id_fk" FOREIGN KEY ("workspace_id") REFERENCES "public"."workspaces"("id") ON DELETE cascade ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "withheld_income" ADD CONSTRAINT "withheld_income_of_employee" FOREIGN KEY ("workspace_id","employee_id") REFERENCES "public"."employees"("workspace_id","id") ON DELETE no action ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "withheld_income" ADD CONSTRAINT "withheld_income_person" FOREIGN KEY ("workspace_id","labor_person_id") REFERENCES "public"."labor_persons"("workspace_id","id") ON DELETE no action ON UPDATE no action;--> statement-breakpoint
ALTER TABLE "withheld_income" ADD CONSTRAINT "withheld_income_of_posting" FOREIGN KEY ("workspace_id","posting_id") REFERENCES "public"."income_postings"("workspace_id","id") ON DELETE no action ON UPDATE no action;--> statement-breakpoint
CREATE UNIQUE INDEX "employees_number" ON "employees" USING btree ("workspace_id","name","id_card_no") WHERE status = 'active' and id_card_no is not null;--> statement-breakpoint
CREATE UNIQUE INDEX "employees_hire_date" ON "employees" USING btree ("workspace_id","name","hire_date") WHERE status = 'active' and id_card_no is null;--> statement-breakpoint
CREATE UNIQUE INDEX "employees_user" ON "employees" USING btree ("workspace_id","linked_user_id") WHERE linked_user_id is not null;--> statement-breakpoint
CREATE UNIQUE INDEX "iit_filings_period" ON "iit_filings" USING btree ("workspace_id","period");--> statement-breakpoint
CREATE INDEX "iit_payments_filing" ON "iit_payments" USING btree ("workspace_id","filing_id");--> statement-breakpoint
CREATE INDEX "income_postings_entry" ON "income_postings" USING btree ("workspace_id","entry_id");--> statement-breakpoint
CREATE UNIQUE INDEX "labor_contracts_draft" ON "labor_contracts" USING btree ("workspace_id","draft_id") WHERE draft_id is not null;--> statement-breakpoint
CREATE INDEX "labor_contracts_newest" ON "labor_contracts" USING btree ("workspace_id","start_date");--> statement-breakpoint
CREATE INDEX "labor_persons_name" ON "labor_persons" USING btree ("workspace_id","name");--> statement-breakpoint
CREATE UNIQUE INDEX "payroll_records_month" ON "payroll_records" USING btree ("workspace_id","employee_id","period") WHERE status <> 'void';--> statement-breakpoint
CREATE INDEX "payroll_records_period" ON "payroll_records" USING btree ("workspace_id","period");--> statement-breakpoint
CREATE INDEX "payroll_records_posting" ON "payroll_records" USING btree ("workspace_id","posting_id");--> statement-breakpoint
CREATE INDEX "tax_deductions_employee" ON "tax_deductions" USING btree ("workspace_id","employee_id","source");--> statement-breakpoint
CREATE INDEX "withheld_income_period" ON "withheld_income" USING btree ("workspace_id","kind","period");--> statement-breakpoint
CREATE INDEX "withheld_income_employee" ON "withheld_income" USING btree ("workspace_id","employee_id","period");--> statement-breakpoint
CREATE INDEX "withheld_income_posting" ON "withheld_income" USING btree ("workspace_id","posting_id");--> statement-breakpoint
CREATE UNIQUE INDEX "withheld_income_separate_bonus" ON "withheld_income" USING btree ("workspace_id","employee_id",(left(period, 4))) WHERE kind = 'annual_bonus' and status = 'posted' and details ->> 'tax_method' = 'separate';--> statement-breakpoint
CREATE UNIQUE INDEX "withheld_income_pension_deduction" ON "withheld_income" USING btree ("workspace_id","employee_id","period") WHERE kind = 'pension_deduction' and status <> 'cancelled';