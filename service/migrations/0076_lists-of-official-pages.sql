-- Portals that nobody could have read make room for the lists that now come in their place.
delete from regulation_sources where discovery_mode = 'manual' and last_checked_at is null;
