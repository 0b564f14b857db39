import type { AgentSource } from '#bridge/agent.ts';
import { isQanTool } from './toolNames.ts';

const SEARCH_PAGE = 'https://www.bing.com/search';

/** The address by which engines report a web search. */
export const searchAddress = (query: string): string => `${SEARCH_PAGE}?q=${encodeURIComponent(query)}`;

/** The source that a completed tool gives to an answer: engine data alone counts. */
export function observedQanSource(name: string, toolId: string, input?: string): AgentSource | null {
  if (!isQanTool(name)) return null;
  const title = name.replace(/^mcp__qan__/, '').replace(/^qan[.:/]/, '');
  return { id: `tool:${toolId}`, kind: 'qan', title, ...(input && { detail: input }), toolId };
}

/** The source that a visited page gives to an answer; a search is none. */
export function observedWebSource(address: string): AgentSource | null {
  const url = URL.parse(address);
  if (!url || !/^https?:$/.test(url.protocol)) return null;
  const searchPage = new URL(SEARCH_PAGE);
  if (url.host === searchPage.host && url.pathname === searchPage.pathname) return null;
  return {
    id: `web:${url.href}`,
    kind: 'web',
    title: url.hostname,
    ...(url.pathname !== '/' && { detail: url.pathname }),
    url: url.href,
  };
}
