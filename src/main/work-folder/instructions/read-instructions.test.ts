/*
 * Checks which files and skills are collected from a folder, in what order, and how they are
 * shortened. Most tests write a temporary folder and send a request through READ_INSTRUCTIONS, so
 * they also cover the checks of the arguments. The last one calls the front matter parser
 * directly.
 */
import { execFileSync } from 'node:child_process';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { failed } from '../../signed-requests/request-answers';
import { temporaryFolder } from '../testing/temporary-folder';
import { ask, resultOf, testPlace } from '../testing/test-place';
import { READ_INSTRUCTIONS } from './read-instructions';
import { skillFrontmatterOf } from './skill-frontmatter';

it('includes each real file once, and skips everything that is not a text file of the folder', async () => {
  const root = temporaryFolder({
    'AGENTS.md': 'a\nb\n',
    same: { linkTo: 'AGENTS.md' },
    out: { linkTo: '/etc/passwd' },
    loop: { linkTo: 'loop' },
    binary: '\0',
    huge: 'x'.repeat(5_000_000),
    'folder/': '',
  });
  // Opening a named pipe for reading waits for a writer, so a reader that did not skip it would
  // hang here.
  execFileSync('mkfifo', [join(root, 'pipe')]);
  // The link comes before its target, so the file is listed under the link's name and AGENTS.md is
  // the duplicate.
  const files = ['none', 'out', 'loop', 'binary', 'huge', 'folder', 'pipe', 'same', 'AGENTS.md'];
  expect(await resultOf(ask(READ_INSTRUCTIONS, testPlace(root), { files }))).toEqual({
    files: [{ name: 'same', text: 'a\nb\n', lines: 2, cut_at_line: null }],
    skills: [],
    more_skills: false,
  });
});

it.each([
  [3, [['', 1]]],
  [4, [['1234', 2]]],
  [
    8,
    [
      ['1234\n678', null],
      ['', 1],
    ],
  ],
  [
    10,
    [
      ['1234\n678\n', null],
      ['x', null],
    ],
  ],
])('shortens the text after a line, to at most %i characters', async (most_characters, expected) => {
  const place = testPlace(temporaryFolder({ a: '1234\n678\n', b: 'x' }));
  const { files } = await resultOf(ask(READ_INSTRUCTIONS, place, { files: ['a', 'b'], most_characters }));
  expect(files).toMatchObject(expected.map(([text, cut_at_line]) => ({ text, cut_at_line })));
});

it('lists skills by folder and then by code unit, and only reports more if one of them is readable', async () => {
  // "B" comes before "a" by code unit, and "again" is dropped because it leads to the same file as
  // "a". The folder "z" stays ahead of "y", as in the request.
  const place = testPlace(
    temporaryFolder({
      'z/a/SKILL.md': '---\nname: 部署\ndescription: 123456\n---',
      'z/B/SKILL.md': 'no front matter',
      'z/again': { linkTo: 'a' },
      'y/last/SKILL.md': `---\nname: ${'x'.repeat(1_000)}\n---`,
      'y/no-skill/': '',
      'y/unreadable/SKILL.md': '\0',
    }),
  );
  const read = (most_skills: number) =>
    resultOf(
      ask(READ_INSTRUCTIONS, place, {
        skill_folders: ['none', 'z', 'y'],
        most_skills,
        most_description_characters: 3,
      }),
    );
  // The limit is reached with "last", but the two folders after it have no readable SKILL.md and
  // so do not count as more.
  expect(await read(3)).toMatchObject({
    skills: [
      { name: 'B', description: '', path: 'z/B' },
      { name: '部署', description: '123', path: 'z/a' },
      { name: 'x'.repeat(255) },
    ],
    more_skills: false,
  });
  // Here "last" is a readable third skill beyond the limit.
  expect(await read(2)).toMatchObject({ skills: [{}, {}], more_skills: true });
});

it('reads only the beginning of a skill, however long the file is', async () => {
  // The file has about 6 million bytes, far more than the 64 KiB that are read of a skill.
  const text = `---\nname: long\n---\n${'字'.repeat(2_000_000)}`;
  const place = testPlace(temporaryFolder({ 'x/long/SKILL.md': text }));
  const { skills } = await resultOf(ask(READ_INSTRUCTIONS, place, { skill_folders: ['x'] }));
  expect(skills).toMatchObject([{ name: 'long' }]);
});

// Names that climb up, are absolute, name a drive, are blank or are no text fail as arguments,
// before any file is looked for.
it.each([['../a'], ['a\\..\\b'], ['/a'], ['C:a'], [' '], [1]])('refuses the name %j', async (name) => {
  expect(await ask(READ_INSTRUCTIONS, testPlace('/'), { files: [name] })).toEqual(failed('bad_arguments'));
});

// The last of two equal keys wins, nested keys do not count, and a folded text ends at its first
// empty line. Front matter that is never closed or starts late gives nothing.
it.each([
  ['\uFEFF---\r\nname: "a: b"\r\n---', { name: 'a: b' }],
  ["---\nname: old\nname: 'new'\nother:\n  name: inner\n---\ndescription: body", { name: 'new' }],
  ['---\ndescription: >-\n  one\n  name: two\n\n  three\n---', { description: 'one name: two' }],
  ['---\nname: never closed', {}],
  ['\n---\nname: too late\n---', {}],
])('reads the front matter of %j', (text, expected) => expect(skillFrontmatterOf(text)).toEqual(expected));
