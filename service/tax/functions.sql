-- What happened to a correction stays as it was told.
create or replace trigger tax_correction_events_kept before update or delete on tax_correction_events
  for each row execute function keep_trail();
