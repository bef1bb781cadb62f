export interface NoteLine {
  /** 1 to 3 for a heading, 0 for a plain line. */
  level: number;
  spans: NoteSpan[];
}

export interface NoteSpan {
  text: string;
  bold: boolean;
}

/** Reads the text of a sticky note, which knows headings and bold words and nothing else. */
export const readNote = (text: string): NoteLine[] =>
  text.split('\n').map((line) => {
    const [, marks = '', heading = line] = /^(#{1,3}) (.*)$/.exec(line) ?? [];
    return { level: marks.length, spans: readSpans(heading) };
  });

/** Splitting by a pattern with a group puts what the group held, the bold words, at every odd place. */
export const readSpans = (line: string): NoteSpan[] =>
  line
    .split(/\*\*([^*]+)\*\*/)
    .map((text, at) => ({ text, bold: at % 2 === 1 }))
    .filter(({ text }) => text !== '');
