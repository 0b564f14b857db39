/*
 * Runs the skill store on a fake desktop, with real files below its user data folder. `startWith`
 * points the resources there too, so a test decides which built-in skills exist, and it has to run
 * before the store is used. The tests save, list, read and delete user skills, then follow the
 * switches into the prompt and the folders into the plugin list. The last one leaves the resources
 * alone and checks the shipped skills.
 */
import { mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { startFakeShell } from '../../testing/fakeShell.ts';
import { getTesvoAgentPrompt } from '../prompts/instructions.ts';
import { parseFrontmatter } from './skillFile.ts';
import {
  deleteUserSkill,
  getEnabledSkillNames,
  getSkillPlugins,
  getSkillSource,
  listSkills,
  saveUserSkill,
  setSkillEnabled,
  skillsPrompt,
  slugify,
} from './skills.ts';

/** A desktop whose built-in skills are the given files. */
function startWith(builtin: Record<string, string> = {}) {
  const shell = startFakeShell();
  const resources = join(shell.userData, 'resources');
  // Kept before the replacement below, which would otherwise call itself without end for the other
  // kinds.
  const path = shell.path;
  shell.path = kind => (kind === 'resources' ? resources : path(kind));
  for (const [slug, text] of Object.entries(builtin)) {
    mkdirSync(join(resources, 'agent-skills', 'skills', slug), { recursive: true });
    writeFileSync(join(resources, 'agent-skills', 'skills', slug, 'SKILL.md'), text);
  }
  return { resources, skills: join(shell.userData, 'agent', 'user-skills', 'skills') };
}
const note = (name: string, more = {}) => ({ name, description: 'Notes', instructions: 'Write.', ...more });

// The first `name` wins, carriage returns and outer quotes go, and the closing line may hold more
// text. An empty name counts as none. A block that is never closed is no front matter, so all of
// the text stays the body.
test.each([
  { text: 'Only text', is: { body: 'Only text' } },
  {
    text: '--- \r\n name: "Check"\r\nname: Other\r\ndescription:  Costs \r\n--- end\r\n\r\n\r\nDo it',
    is: { name: 'Check', description: 'Costs', body: 'Do it' },
  },
  { text: '---\nname:\ndescription: x\n---', is: { description: 'x', body: '' } },
  { text: '---\n---\nDo it', is: { body: 'Do it' } },
  { text: '---\nname: never closed', is: { body: '---\nname: never closed' } },
])('a skill file is read: $text', ({ text, is }) => expect(parseFrontmatter(text)).toEqual(is));

// A name that leaves no usable characters falls back to `skill`, which is why different names can
// meet in one folder.
test.each([
  ['Cost Check!', 'cost-check'],
  ['  ', 'skill'],
  ['成本', 'skill'],
])('the folder of "%s" is "%s"', (name, slug) => expect(slugify(name)).toBe(slug));

test('a skill keeps its folder, and never takes that of another', () => {
  startWith();
  const slugs = ['成本', '预算', '成本', 'Skill 2'].map(name => saveUserSkill(note(name)).slug);
  // The first name takes `skill`, so the second gets `skill-2`. The third is the first again and
  // keeps its folder. "Skill 2" would be `skill-2`, which is taken, and becomes `skill-2-2`.
  expect(slugs).toEqual(['skill', 'skill-2', 'skill', 'skill-2-2']);
  expect(listSkills().map(skill => skill.name)).toEqual(['成本', '预算', 'Skill 2']);
});

test('what is typed can neither add lines to the front matter nor leave the folder', () => {
  const { skills } = startWith();
  // The slug passed in points outside and matches no skill, so the folder comes from the name.
  // Line breaks become spaces, which keeps "description: B" within the name's line.
  const saved = saveUserSkill(
    note('A\ndescription: B', { slug: '../../outside', description: 'Say "hi"\r\nthen go', instructions: ' Do\nit ' }),
  );
  expect(saved).toEqual({
    name: 'A description: B',
    description: "Say 'hi' then go",
    builtin: false,
    enabled: true,
    slug: 'a-description-b',
  });
  expect(readFileSync(join(skills, saved.slug, 'SKILL.md'), 'utf8')).toBe(
    "---\nname: A description: B\ndescription: Say 'hi' then go\n---\n\nDo\nit\n",
  );
  expect(getSkillSource(saved.slug, false)).toEqual({
    name: saved.name,
    description: saved.description,
    instructions: 'Do\nit',
  });
  // An empty slug or a dot would mean the folder of all skills, and two dots its parent. Deleting
  // must do nothing for these, as the count after the loop confirms.
  for (const slug of ['..', '', '.', 'a/b', `..\\skills`]) {
    deleteUserSkill(slug);
    expect(getSkillSource(slug, false)).toBeNull();
  }
  expect(listSkills()).toHaveLength(1);
  deleteUserSkill(saved.slug);
  expect(listSkills()).toEqual([]);
});

test('a switched-off skill leaves the prompt, by its name and until it is switched on', () => {
  const { resources } = startWith({
    plain: 'Just do it. <!-- a\nsecret --> Now.',
    check: '---\nname: Check\ndescription: Costs rise\n---\nLook.',
  });
  // A folder without a `SKILL.md` must not turn up in the prompt.
  mkdirSync(join(resources, 'agent-skills', 'skills', 'empty'));
  // Without front matter the folder gives the name and a dash stands for the description. The HTML
  // comment goes even across lines, leaving the spaces on both sides of it.
  expect(skillsPrompt()).toBe(
    `\n\n[Skills] Apply the one skill whose "Use when" matches the request, and ignore the others.\n\n[Skill: Check] Use when: Costs rise\n\nLook.\n\n---\n\n[Skill: plain] Use when: —\n\nJust do it.  Now.`,
  );
  setSkillEnabled('Check', false);
  // The switch goes by name, so a user's new skill called Check starts switched off like the
  // built-in one.
  expect(saveUserSkill(note('Check')).enabled).toBe(false);
  expect(getEnabledSkillNames()).toEqual(['plain']);
  // No other bracket may stand between the matched headings, which proves their order and that
  // Check is gone.
  expect(getTesvoAgentPrompt()).toMatch(/\[Answer format\][^[]*\[Skills\][^[]*\[Skill: plain\]/);
  setSkillEnabled('plain', false);
  // With no skill left, the `[Skills]` heading disappears as well.
  expect(getTesvoAgentPrompt()).not.toContain('[Skill');
  setSkillEnabled('Check', true);
  // One switch brings back both skills named Check. The list holds folder names, hence the small
  // letters, and `plain` is still off.
  expect(getEnabledSkillNames()).toEqual(['check', 'check']);
});

test('the Claude engine is given folders with a manifest', () => {
  const { resources } = startWith({ plain: 'Do it.' });
  // The built-in folder exists but has no manifest yet, so the user's folder alone is given.
  const user = getSkillPlugins();
  expect(user).toEqual([{ type: 'local', path: expect.stringContaining('user-skills') }]);
  const manifest = join(resources, 'agent-skills', '.claude-plugin');
  // Not recursive: `agent-skills` is already there because `startWith` wrote a skill into it.
  mkdirSync(manifest);
  writeFileSync(join(manifest, 'plugin.json'), '{}');
  expect(getSkillPlugins()).toEqual([{ type: 'local', path: join(resources, 'agent-skills') }, ...user]);
  rmSync(manifest, { recursive: true });
});

test('the shipped skills are complete', () => {
  startFakeShell();
  const shipped = listSkills();
  // This also keeps the loop below from passing on an empty list.
  expect(shipped.map(skill => skill.slug)).toContain('cost-checkup');
  for (const skill of shipped) expect(skill).toMatchObject({ builtin: true, name: skill.slug, description: /./ });
  expect(getSkillPlugins()).toHaveLength(2);
});
