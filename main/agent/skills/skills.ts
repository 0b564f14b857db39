// Working instructions for the agent. Everything lives in files and is read afresh, so that edits count at once.
import { existsSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import type { SkillInfo, SkillInput, SkillSource } from '#bridge/agent.ts';
import { desktop, userDataPath } from '../../desktop.ts';
import { makeFolder, readJson, writeFileSafely, writeJson } from '../../files.ts';
import { oneLine, parseFrontmatter, skillFileText } from './skillFile.ts';

const builtinFolder = () => join(desktop().path('resources'), 'agent-skills');
const userFolder = () => userDataPath('agent', 'user-skills');
const disabledFile = () => userDataPath('agent', 'skills-disabled.json');
const manifestOf = (folder: string) => join(folder, '.claude-plugin', 'plugin.json');
const skillFile = (folder: string, slug: string) => join(folder, 'skills', slug, 'SKILL.md');

/** The user's folder, made on first need as the plugin that the Claude engine loads. */
function ensureUserFolder(): string {
  const folder = userFolder();
  const manifest = { name: 'tesvo-user', version: '0.1.0', description: 'User-defined skills' };
  if (readJson(manifestOf(folder)) === undefined) writeJson(manifestOf(folder), manifest, 2);
  makeFolder(join(folder, 'skills'));
  return folder;
}

interface FoundSkill {
  slug: string;
  name: string;
  description: string;
  body: string;
}

function readSkill(folder: string, slug: string): FoundSkill | null {
  try {
    const { name = slug, description = '', body } = parseFrontmatter(readFileSync(skillFile(folder, slug), 'utf8'));
    return { slug, name, description, body };
  } catch {
    return null;
  }
}

function scan(folder: string): FoundSkill[] {
  if (!existsSync(join(folder, 'skills'))) return [];
  return readdirSync(join(folder, 'skills')).flatMap(slug => readSkill(folder, slug) ?? []);
}

/** Names of the skills that are switched off; an unreadable list switches none off. */
function readDisabled(): Set<unknown> {
  const names = readJson(disabledFile());
  return new Set(Array.isArray(names) ? names : []);
}

export function listSkills(): SkillInfo[] {
  const disabled = readDisabled();
  const list = (folder: string, builtin: boolean) =>
    scan(folder).map(({ name, description, slug }) => ({
      name,
      description,
      builtin,
      enabled: !disabled.has(name),
      slug,
    }));
  return [...list(builtinFolder(), true), ...list(userFolder(), false)];
}

/** The enabled skills by the names of their folders: Claude Code knows them by no other, whatever the user sees. */
export const getEnabledSkillNames = (): string[] =>
  listSkills()
    .filter(skill => skill.enabled)
    .map(skill => skill.slug);

export function setSkillEnabled(name: string, enabled: boolean): void {
  const disabled = readDisabled();
  if (enabled) disabled.delete(name);
  else disabled.add(name);
  try {
    ensureUserFolder();
    writeJson(disabledFile(), [...disabled]);
  } catch (error) {
    console.warn('[agent] The switched-off skills could not be saved:', error);
  }
}

/** The folders that the Claude engine loads skills from. */
export function getSkillPlugins(): { type: 'local'; path: string }[] {
  const folders = [builtinFolder(), ensureUserFolder()].filter(folder => existsSync(manifestOf(folder)));
  return folders.map(path => ({ type: 'local', path }));
}

/** A single plain folder name; anything else could lead out of the folder. */
const isSlug = (slug: string) => slug !== '' && slug !== '.' && slug !== '..' && !/[/\\\0]/.test(slug);

export const slugify = (name: string): string =>
  name
    .toLowerCase()
    .replace(/[^a-z\d]+/g, '-')
    .replace(/^-|-$/g, '') || 'skill';

/** Many names share a slug, all Chinese ones for instance: a folder that holds another skill is left alone. */
function freeSlug(name: string): string {
  const slug = slugify(name);
  for (let count = 1; ; count++) {
    const candidate = count === 1 ? slug : `${slug}-${count}`;
    const holder = readSkill(userFolder(), candidate);
    if (!holder || holder.name === name) return candidate;
  }
}

export function saveUserSkill(input: SkillInput): SkillInfo {
  const folder = ensureUserFolder();
  const name = oneLine(input.name);
  const description = oneLine(input.description).replaceAll('"', "'");
  const slug = input.slug !== undefined && isSlug(input.slug) ? input.slug : freeSlug(name);
  writeFileSafely(skillFile(folder, slug), skillFileText(name, description, input.instructions));
  return { name, description, builtin: false, enabled: !readDisabled().has(name), slug };
}

export function getSkillSource(slug: string, builtin: boolean): SkillSource | null {
  const skill = isSlug(slug) ? readSkill(builtin ? builtinFolder() : userFolder(), slug) : null;
  return skill && { name: skill.name, description: skill.description, instructions: skill.body.trim() };
}

export function deleteUserSkill(slug: string): void {
  if (!isSlug(slug)) return;
  try {
    rmSync(join(userFolder(), 'skills', slug), { recursive: true, force: true });
  } catch (error) {
    console.warn(`[agent] The skill "${slug}" could not be removed:`, error);
  }
}

const HEADING = '\n\n[Skills] Apply the one skill whose "Use when" matches the request, and ignore the others.\n\n';

/** The enabled skills as a section of the system prompt, for engines that load none by themselves. */
export function skillsPrompt(): string {
  const disabled = readDisabled();
  const parts = [...scan(builtinFolder()), ...scan(userFolder())]
    .filter(({ name }) => !disabled.has(name))
    .map(({ name, description, body }) => {
      const instructions = body.replace(/<!--[\s\S]*?-->/g, '').trim();
      return `[Skill: ${name}] Use when: ${description || '—'}\n\n${instructions}`;
    });
  return parts.length === 0 ? '' : HEADING + parts.join('\n\n---\n\n');
}
