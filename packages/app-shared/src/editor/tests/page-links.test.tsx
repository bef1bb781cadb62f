/*
 * Checks links to pages inside the editor: how they are drawn and exported, how child pages follow
 * the lines that hold their links, and how such lines stay out of code blocks. Every test mounts
 * its blocks through drawLinks, whose lookup reads a plain record of pages that a test may change
 * later. Assertions then use the drawn links, the document outline, or the page ids collected from
 * the document.
 */
import type { BodyNode } from '@velmora/core/document/body-doc';
import { writeMarkdown } from '@velmora/editor/markdown/write-markdown';
import { createChildBlocks } from '@velmora/editor/page-links/child-blocks';
import { pageLinkNode } from '@velmora/editor/page-links/page-link-node';
import { collectPageLinks, pageLinkBlock } from '@velmora/editor/page-links/page-link-walks';
import { createPageLinks, type PageLinkInfo } from '@velmora/editor/page-links/page-links';
import { outlineOf } from '@velmora/test-kit/editor/body-outline';
import { drawEditor } from '@velmora/test-kit/editor/draw-editor';
import { describe, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';

/**
 * Here the link shares its line with text, so its page counts as linked but not as having a block
 * of its own.
 */
const inSentence = (pageId: string): BodyNode => ({
  type: 'paragraph',
  content: [
    { type: 'text', text: '見' },
    { type: 'pageLink', attrs: { pageId } },
  ],
});

async function drawLinks(blocks: BodyNode[], share = false) {
  const pages: Record<string, PageLinkInfo> = { a: { title: 'Plan', slug: 'plan' } };
  // The record is read at each lookup, and an id that it lacks gives null.
  const links = createPageLinks((id) => pages[id] ?? null);
  const drawn = await drawEditor({
    content: { type: 'doc', content: blocks },
    extraExtensions: [pageLinkNode({ links, share })],
  });
  return { ...drawn, pages, links };
}

test('a link shows the current name of its page, and can be copied', async () => {
  const { screen, editor, pages, links } = await drawLinks([pageLinkBlock('a')]);
  await expect.element(screen.getByRole('link', { name: 'Plan' })).toHaveAttribute('href', '/document/plan');
  expect(writeMarkdown(editor.state.doc)).toBe('[Plan](/document/plan)');
  const { view, state } = editor;
  expect(view.serializeForClipboard(state.doc.slice(0)).text).toBe('Plan');

  pages.a = { title: '  ' };
  // Changing the record tells nobody, so the drawn link needs this call. The blank title then
  // becomes Untitled, and without a slug the address uses the id.
  links.refresh();
  await expect.element(screen.getByRole('link', { name: 'Untitled' })).toHaveAttribute('href', '/document/a');

  // The page link must survive being written to HTML and parsed again, while the ordinary anchor
  // must not be collected although its address has the same form.
  editor.commands.setContent(`${editor.getHTML()}<p><a href="/document/b">一般連結</a></p>`);
  expect([...collectPageLinks(editor.state.doc).linked]).toEqual(['a']);
});

test('on a Share Page, a link to a page that the reader may not open does not show its name', async () => {
  // The lookup has no entry for secret, so neither a name nor the id may reach the HTML.
  const { screen, editor } = await drawLinks([pageLinkBlock('a'), pageLinkBlock('secret')], true);
  await expect
    .element(screen.getByRole('link', { name: 'Plan' }))
    .toHaveAttribute('href', '/document-share/a');
  await expect.element(screen.getByText('私人頁面')).toBeVisible();
  expect(editor.getHTML()).not.toContain('secret');
});

test('a child page is deleted only if the person deletes its line, and undo restores it', async () => {
  const { editor } = await drawLinks([pageLinkBlock('a'), pageLinkBlock('c'), inSentence('b')]);
  const told: string[] = [];
  const blocks = createChildBlocks({
    editor: () => editor,
    deleted: new Map(),
    // push returns the new length, so this callback records the removal and returns true.
    onRemoved: (id) => told.push(`removed ${id}`) > 0,
    onRestored: (id) => told.push(`restored ${id}`),
  });
  let isLocal = true;
  editor.on('update', ({ transaction }) => blocks.onUpdate(isLocal, transaction));
  blocks.syncKnown();
  // The range runs from 0 over the full nodeSize, so the block itself goes and not just its
  // content.
  const deleteFirstLine = () =>
    editor.commands.deleteRange({ from: 0, to: editor.state.doc.child(0).nodeSize });

  deleteFirstLine();
  editor.commands.undo();
  // splice empties the list as it returns it, so the last assertion sees later events only.
  expect(told.splice(0)).toEqual(['removed a', 'restored a']);

  // The repeated d gives one block. b gets one too, because so far it is linked only inside a
  // sentence.
  expect(blocks.addBlocksFor(['d', 'd', 'b'])).toEqual(['d', 'b']);
  blocks.removeBlocksFor(['a', 'b'], true);
  // A Set built from a string holds its characters, which works because these page ids are single
  // letters. b stays linked through its sentence after its block is removed.
  expect(collectPageLinks(editor.state.doc)).toEqual({ linked: new Set('cbd'), blocks: new Set('cd') });

  isLocal = false;
  deleteFirstLine();
  isLocal = true;
  // The line now deleted holds b in a sentence, so even a local deletion reports nothing.
  deleteFirstLine();
  expect(told).toEqual([]);
});

describe('a line with a link to a page never becomes a part of code, where the link would be lost', () => {
  const CODE: BodyNode = { type: 'codeBlock', content: [{ type: 'text', text: 'code' }] };
  const LINE: BodyNode = { type: 'paragraph', content: [{ type: 'text', text: '後' }] };
  const LINK = pageLinkBlock('a');

  // Columns are keys, expected outline, blocks and caret. The code block takes positions 0 to 6,
  // so 5 is the end of its text and 7 the start of the next line; after an empty code block that
  // start is 3. The line 後 holds no link and does join, which shows that Delete otherwise works as
  // usual.
  test.each<[string, string[], BodyNode[], number]>([
    ['{Delete}', ['codeBlock(code)', '↵'], [CODE, LINK], 5],
    ['{Backspace}', ['codeBlock(code)', '↵'], [CODE, LINK], 7],
    ['{Delete}', ['codeBlock(code)'], [CODE, LINK], 7],
    ['{Backspace}', ['↵'], [{ type: 'codeBlock' }, LINK], 3],
    ['{Delete}', ['codeBlock(code後)'], [CODE, LINE], 5],
    ['``` x', ['``` x↵'], [LINK], 1],
    [' /code{Enter}', ['↵ '], [LINK], 2],
  ])('%s leaves %j', async (keys, expected, blocks, caret) => {
    const { editor } = await drawLinks(blocks);
    editor.commands.setTextSelection(caret);
    await userEvent.keyboard(keys);
    // Empty lines are dropped, so the case that deletes the link itself leaves just the code
    // block.
    expect(outlineOf(editor).filter(Boolean)).toEqual(expected);
  });

  test('程式碼區塊 changes the other selected lines', async () => {
    const { editor } = await drawLinks([LINE, LINK, inSentence('b'), LINE]);
    editor.chain().selectAll().toggleCodeBlock().run();
    expect(outlineOf(editor).filter(Boolean)).toEqual(['codeBlock(後)', '↵', '見↵', 'codeBlock(後)']);
  });
});
