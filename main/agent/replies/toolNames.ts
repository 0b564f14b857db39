const SHOWN_NAMES: Record<string, string> = { WebSearch: 'Web search', WebFetch: 'Read web page' };

/** The name that the user sees of a tool as an engine reports it. */
export function displayToolName(name: string): string {
  return SHOWN_NAMES[name] ?? /^mcp__[^_]+__(.+)$/s.exec(name)?.[1] ?? name;
}

/** A tool that reads the engine's data. */
export const isQanTool = (name: string): boolean => /^(?:qan_|mcp__qan__|qan\.)/.test(name);
