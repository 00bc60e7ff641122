-- Each version was confirmed before it was written, so none of them ever waited to be published.
DO $$
DECLARE
  secured boolean := (SELECT relforcerowsecurity FROM pg_class WHERE oid = 'custom_ledger_versions'::regclass);
BEGIN
  IF secured THEN ALTER TABLE custom_ledger_versions NO FORCE ROW LEVEL SECURITY; END IF;
  UPDATE custom_ledger_versions SET status = 'published' WHERE status = 'draft';
  IF secured THEN ALTER TABLE custom_ledger_versions FORCE ROW LEVEL SECURITY; END IF;
END $$;
