// Addresses that the page opens. A build sets its own through the environment; nothing else in the page holds one.
const set = import.meta.env;

/** The embedded browser's search site, without a slash at the end. */
export const SEARCH_SITE: string = set.VITE_SEARCH_SITE ?? 'https://www.bing.com';

/** The embedded browser's start page. */
export const DEFAULT_URL: string = set.VITE_START_PAGE ?? `${SEARCH_SITE}/`;

/** The documentation site that the help menu opens. */
export const DOCS: string = set.VITE_DOCS_URL ?? 'https://docs.tesvo.example/';

/** The public website with a setup guide for each provider, without a slash at the end. */
export const WEBSITE: string = set.VITE_WEBSITE_URL ?? 'https://www.tesvo.example';

/** Where the owner of an OpenAI organisation makes its admin keys. */
export const ADMIN_KEYS_URL: string =
  set.VITE_ADMIN_KEYS_URL ?? 'https://platform.openai.com/settings/organization/admin-keys';

/** The support address that the help menu shows and copies. */
export const SUPPORT: string = set.VITE_SUPPORT_EMAIL ?? 'support@tesvo.example';

/** Where the connection poolers of a hosted PostgreSQL provider answer, and its databases themselves. */
export const SUPABASE_POOLER_DOMAIN: string = set.VITE_SUPABASE_POOLER_DOMAIN ?? 'pooler.supabase.com';
export const SUPABASE_DATABASE_DOMAIN: string = set.VITE_SUPABASE_DATABASE_DOMAIN ?? 'supabase.co';
