export interface NoteLine {
  /** 1 to 3 for a heading, and 0 for a normal line. */
  level: number;
  spans: NoteSpan[];
}

export interface NoteSpan {
  text: string;
  bold: boolean;
}

/** Reads the text of a sticky note. It supports only headings and bold text. */
export const readNote = (text: string): NoteLine[] =>
  text.split('\n').map((line) => {
    const [, marks = '', heading = line] = /^(#{1,3}) (.*)$/.exec(line) ?? [];
    return { level: marks.length, spans: readSpans(heading) };
  });

/** Because the pattern has a group, `split` returns the bold parts at the odd positions. */
const readSpans = (line: string): NoteSpan[] =>
  line
    .split(/\*\*([^*]+)\*\*/)
    .map((text, at) => ({ text, bold: at % 2 === 1 }))
    .filter(({ text }) => text !== '');
