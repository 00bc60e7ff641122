-- 欠款过期 was read as 欠款 alone, which many ask about who mean their own books.
update knowledge_items set tags = array_replace(tags, '欠款过期', '欠款超过时效')
where question = '欠款多久没有追讨就过诉讼时效？' and version = 1 and reviewed_by_actor = 'release:0.1.0';
--> statement-breakpoint
update knowledge_items set vectorization_status = 'queued'
where question = '欠款多久没有追讨就过诉讼时效？' and is_published;
