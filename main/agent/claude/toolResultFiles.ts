import { realpathSync } from 'node:fs';
import { join, relative, resolve, sep } from 'node:path';
import type { HookCallbackMatcher, HookJSONOutput } from '@anthropic-ai/claude-agent-sdk';

export interface ClaudeFolders {
  /** Where Claude Code works. */
  cwd: string;
  /** Where Claude Code keeps what it saves. */
  config: string;
}

/** The folder names under which Claude Code keeps what belongs to a working folder. */
const projectNames = (cwd: string) => [cwd, realpathSync(cwd)].map(path => path.replace(/[^a-zA-Z\d]/g, '-'));

/** Long results of tools are saved by Claude Code, and the model reads them from there. */
export function isToolResultFile(path: string, { cwd, config }: ClaudeFolders): boolean {
  try {
    const projects = join(realpathSync(config), 'projects');
    const [project = '', ...inside] = relative(projects, realpathSync(resolve(cwd, path))).split(sep);
    return projectNames(cwd).includes(project) && inside.includes('tool-results');
  } catch {
    return false;
  }
}

/** Lets the model read nothing but those results: the agent has no business in the user's files. */
export function readToolResultsOnly(folders: ClaudeFolders): HookCallbackMatcher {
  const refusal: HookJSONOutput = {
    hookSpecificOutput: {
      hookEventName: 'PreToolUse',
      permissionDecision: 'deny',
      permissionDecisionReason: 'Read is only available for saved tool results.',
    },
  };
  return {
    matcher: 'Read',
    hooks: [
      input => {
        const asked = input.hook_event_name === 'PreToolUse' ? input.tool_input : undefined;
        const path = (asked as { file_path?: unknown } | null | undefined)?.file_path;
        return Promise.resolve(typeof path === 'string' && isToolResultFile(path, folders) ? {} : refusal);
      },
    ],
  };
}
