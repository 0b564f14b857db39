// What other features use of the cloud accounts.

export { CloudflareSourceFields } from './credentials/CloudflareSourceFields.tsx';
export { hasValidAccountId, readCloudflareSource } from './credentials/cloudflareSource.ts';
