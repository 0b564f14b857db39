import { randomUUID } from 'node:crypto';
import { join } from 'node:path';
import type { McpServerConfig, McpServerConfigInput } from '#bridge/agent.ts';
import type { SecretStorage } from '#shell/index.ts';
import { EncryptedList } from '../encryptedList.ts';

/** Names of the servers that Tesvo brings itself. */
const RESERVED = ['qan', 'gov', 'ui'];

/** A name as it stands in the names of the server's tools. */
const toKey = (name: string) =>
  name
    .trim()
    .toLowerCase()
    .replace(/[^a-z0-9_]+/g, '_')
    .replace(/^_+|_+$/g, '') || 'mcp';

const take = (record: unknown): McpServerConfig[] =>
  record && typeof record === 'object' ? [record as McpServerConfig] : [];

/** The user's own tool servers, for all workspaces. Their records may hold tokens. */
export class McpServerStore {
  readonly #list: EncryptedList<McpServerConfig>;

  constructor(agentFolder: string, secrets: SecretStorage) {
    this.#list = new EncryptedList(join(agentFolder, 'mcp-servers.dat'), secrets, take);
  }

  listMcpConfigs(): McpServerConfig[] {
    return this.#list.read();
  }

  saveMcpConfig(config: McpServerConfigInput): McpServerConfig {
    const id = config.id || `mcp_${randomUUID()}`;
    const servers = this.#list.read();
    const others = servers.filter(server => server.id !== id);
    const saved = { ...config, id, name: freeName(toKey(config.name), others) };
    const isKnown = others.length < servers.length;
    this.#list.write(isKnown ? servers.map(server => (server.id === id ? saved : server)) : [...servers, saved]);
    return saved;
  }

  removeMcpConfig(id: string): void {
    this.#list.write(this.#list.read().filter(server => server.id !== id));
  }

  setMcpEnabled(id: string, enabled: boolean): void {
    this.#list.write(this.#list.read().map(server => (server.id === id ? { ...server, enabled } : server)));
  }
}

/** Two servers of one name would hide each other: names without a Latin letter are all "mcp" at first. */
function freeName(name: string, others: McpServerConfig[]): string {
  const taken = new Set([...RESERVED, ...others.map(server => server.name)]);
  let free = name;
  for (let count = 2; taken.has(free); count++) free = `${name}_${count}`;
  return free;
}
