/** Under which the user's tool servers are cached. */
export const TOOL_SERVERS_KEY = ['agentToolServers'];
