/*
 * Checks how Markdown becomes text for speech and how such a text is divided into audio clips. The
 * second table passes a limit of six, so that short samples reach every kind of cut.
 */
import { expect, it } from 'vitest';
import { spokenPiecesOf } from './spoken-pieces';
import { spokenTextOf } from './spoken-text';

it.each([
  ['# 標題\n\n**粗**與~~刪~~ `a&b`\n換行', '標題\n粗與刪 a&b 換行'],
  ['- 一\n  - 二\n- [x] 三\n\n> 引用', '一\n二\n三\n引用'],
  ['| 品名 | 數量 |\n|---|---|\n| 桌 | 1<br>2 |\n| 椅 | 4 |', '品名，數量\n桌，1 2\n椅，4'],
  ['見[報價](https://a.example)![圖](/a.png) https://b.example', '見報價'],
  ['&AMP; &#39; &#x1F600; &nothing; \\*', "& ' 😀 &nothing; *"],
  ['請 @林雨晴 <b>看</b>', '請 林雨晴 看'],
  ['```\ncode\n```\n\n---\n\n<div>x</div>', ''],
])('speaks %j as %j', (markdown, spoken) =>
  expect(spokenTextOf(markdown, { mentions: ['林雨晴'] })).toBe(spoken),
);

// In `3.141592` no space follows the stop, so the cut falls at the limit.
it.each([
  ['一二三四五六', ['一二三四五六']],
  ['一二。三，四五六', ['一二。', '三，四五六']],
  ['一，二，三四五六', ['一，二，', '三四五六']],
  ['3.141592', ['3.1415', '92']],
  ['ab cd. ef', ['ab cd.', 'ef']],
  ['😀'.repeat(7), ['😀'.repeat(6), '😀']],
  [' '.repeat(9), []],
])('divides %j into pieces of at most six characters', (text, pieces) =>
  expect(spokenPiecesOf(text, 6)).toEqual(pieces),
);
