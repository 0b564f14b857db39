const SHOWN_NAMES: Record<string, string> = { WebSearch: 'Web search', WebFetch: 'Read web page' };

/** The name that the user sees of a tool as an engine reports it. One of another server never reads like the data tools. */
export function displayToolName(name: string): string {
  const own = /^mcp__[^_]+__(.+)$/s.exec(name)?.[1];
  const isForeign = own !== undefined && isQanTool(own) && !isQanTool(name);
  return SHOWN_NAMES[name] ?? (isForeign ? name : (own ?? name));
}

/** A tool that reads the engine's data. */
export const isQanTool = (name: string): boolean => /^(?:qan_|mcp__qan__|qan\.)/.test(name);
