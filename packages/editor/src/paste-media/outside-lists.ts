const LIST_LEVEL = /mso-list:\s*l\d+\s+level(\d+)/i;
const LIST_MARK = /mso-list:\s*ignore/i;
const SYMBOL_FONT = /wingdings|webdings|symbol/i;
const NUMBER = /^(\d{1,9})[.)]$/;
const SIGN = /^[^\p{L}\p{N}]$/u;

/**
 * Converts the lists of office programs, which are paragraphs with their own markers. Those are often letters of a
 * symbol font, so a dot would appear as "l". Markers that a body's lists cannot show, such as "一、", stay as text.
 */
export function joinOfficeLists(doc: Document): void {
  let open: { level: number; list: Element }[] = [];
  for (const line of doc.querySelectorAll('p:has(span[style*="mso-list"])')) {
    const mark = [...line.querySelectorAll('span')].find((span) => LIST_MARK.test(styleOf(span)));
    if (!mark) continue;
    const words = mark.textContent.trim();
    const number = NUMBER.exec(words)?.[1];
    const isSymbol = [mark, mark.parentElement!].some((part) => SYMBOL_FONT.test(styleOf(part)));
    const isDot = isSymbol || SIGN.test(words) || words === 'o';
    // A cell cannot contain a list, so the marker also stays as text there.
    if ((!number && !isDot) || line.closest('td, th')) {
      mark.textContent = `${isDot ? '•' : words} `;
      continue;
    }

    const tag = number ? 'ol' : 'ul';
    const level = Number(LIST_LEVEL.exec(styleOf(line))?.[1] ?? 1);
    if (line.previousElementSibling !== open[0]?.list) open = [];
    open = open.filter(
      (outer) => outer.level < level || (outer.level === level && outer.list.localName === tag),
    );
    if (open.at(-1)?.level !== level) {
      const list = doc.createElement(tag);
      if (number) list.setAttribute('start', number);
      const item = open.at(-1)?.list.lastElementChild;
      if (item) item.append(list);
      else line.before(list);
      open.push({ level, list });
    }
    const item = doc.createElement('li');
    if (number) item.setAttribute('value', number);
    mark.remove();
    item.append(line);
    open.at(-1)!.list.append(item);
  }
}

/**
 * A body counts the items of a list. So if the numbers of a pasted one jump, as in 3, 5, 8, another list begins there, or
 * the items would get wrong numbers.
 */
export function splitAtNumbers(doc: Document): void {
  for (const list of doc.querySelectorAll<HTMLOListElement>('ol:has(> li[value])')) {
    let part = list;
    let next = list.start;
    for (const item of [...list.children]) {
      const number = item instanceof HTMLLIElement && item.hasAttribute('value') ? item.value : next;
      if (number !== next && item !== list.firstElementChild) {
        part.after(list.cloneNode());
        part = part.nextElementSibling as HTMLOListElement;
      }
      if (number !== next) part.start = number;
      if (part !== list) part.append(item);
      if (item.localName === 'li') next = number + 1;
    }
  }
}

/** Converts the task lists of other programs, which use a picture or an input for the check box. */
export function markTasks(doc: Document): void {
  for (const list of doc.querySelectorAll('ul:not([data-type])')) {
    const items = [...list.children].filter((child) => child.localName === 'li');
    const boxes = items.map(taskBoxOf);
    if (items.length === 0 || boxes.includes(null)) continue;
    list.setAttribute('data-type', 'taskList');
    items.forEach((item, index) => {
      const isDone = item.getAttribute('aria-checked') === 'true' || boxes[index]!.hasAttribute('checked');
      item.setAttribute('data-type', 'taskItem');
      item.setAttribute('data-checked', String(isDone));
      if (boxes[index] !== item) boxes[index]!.remove();
    });
  }
}

function taskBoxOf(item: Element): Element | null {
  if (item.getAttribute('role') === 'checkbox') return item.querySelector(':scope > img') ?? item;
  return item.querySelector(':scope > input[type=checkbox], :scope > :is(p, label) > input[type=checkbox]');
}

const styleOf = (part: Element) => part.getAttribute('style') ?? '';
