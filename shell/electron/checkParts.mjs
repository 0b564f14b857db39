// The packager calls it before each installer. It runs on whatever Node.js the packager does.
import { existsSync, globSync } from 'node:fs';
import { join } from 'node:path';

/** The packager's numbers. */
const ARCHITECTURES = { 1: 'x64', 3: 'arm64' };

/** An installer without its engine, or with an agent tool for another processor, would be made without a word. */
export default function checkParts({ electronPlatformName, arch, packager: { projectDir } }) {
  const target = `${electronPlatformName}-${ARCHITECTURES[arch]}`;
  const engine = join('resources', 'engine', target);
  if (!existsSync(join(projectDir, engine))) throw new Error(`${engine} is missing: the engine with its PostgreSQL.`);

  const library = 'node_modules/@anthropic-ai/claude-agent-sdk';
  const programs = globSync(`${library}-*/claude{,.exe}`, { cwd: projectDir }).map(file => file.replaceAll('\\', '/'));
  if (programs.length === 1 && programs[0].startsWith(`${library}-${target}/`)) return;
  const install = `npm ci --omit=dev --ignore-scripts --os=${electronPlatformName} --cpu=${ARCHITECTURES[arch]}`;
  throw new Error(
    `The packages are not those of ${target}: ${programs.join(', ') || 'no Claude Code'}. Run ${install}`,
  );
}
