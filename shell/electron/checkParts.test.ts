/*
 * Lays out a temporary project folder for each row and calls `checkParts` on it with the values
 * the packager would pass for an Intel Mac. A row names the files that exist and the error they
 * must lead to; without a `problem` the check has to pass. The files are empty, because only their
 * paths are looked at.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';

const ENGINE = 'resources/engine/darwin-x64/engine';
const AGENT = 'node_modules/@anthropic-ai/claude-agent-sdk-darwin-x64/claude';
const FOREIGN = 'node_modules/@anthropic-ai/claude-agent-sdk-darwin-arm64/claude';

test.each([
  { case: 'all its parts', files: [ENGINE, AGENT], problem: undefined },
  { case: 'no engine', files: [AGENT], problem: /resources.engine.darwin-x64 is missing/ },
  { case: 'no agent tool', files: [ENGINE], problem: /no Claude Code.*--os=darwin --cpu=x64/ },
  { case: 'that of another processor', files: [ENGINE, FOREIGN], problem: /not those of darwin-x64/ },
  { case: 'those of both', files: [ENGINE, AGENT, FOREIGN], problem: /not those of darwin-x64/ },
])('an installer for Intel Macs with $case', async ({ files, problem }) => {
  const projectDir = mkdtempSync(join(tmpdir(), 'tesvo-parts-'));
  onTestFinished(() => rmSync(projectDir, { recursive: true }));
  for (const file of files) {
    mkdirSync(dirname(join(projectDir, file)), { recursive: true });
    writeFileSync(join(projectDir, file), '');
  }
  // With the path in a variable, TypeScript does not resolve the untyped module, and the cast
  // below supplies its type.
  const script = './checkParts.mjs';
  const { default: checkParts } = (await import(script)) as { default: (context: object) => void };
  const check = () => checkParts({ electronPlatformName: 'darwin', arch: 1, packager: { projectDir } });
  if (problem) expect(check).toThrow(problem);
  else expect(check).not.toThrow();
});
