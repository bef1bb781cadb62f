import { Tokenizer, type MarkedExtension } from 'marked';

const ADDRESS = /^(?:[a-z][a-z\d+.-]*:|www\.|[/#])/i;

export interface UsedDefinitions {
  rule: MarkedExtension;
  /** Parses a text with `read`. If it has definitions that no link uses, it is parsed again with these as text. */
  readWith<Result>(read: () => Result): Result;
}

/**
 * A line such as "[1]: https://a.example" defines the address of a link and is not shown. People also write "[地址]:
 * 台北市…", which would disappear. So a line only counts as a definition if it has an address and a link uses it.
 */
export function createUsedDefinitions(): UsedDefinitions {
  let defined = new Set<string>();
  let used = new Set<string>();
  let refused = new Set<string>();

  return {
    rule: {
      tokenizer: {
        def(source) {
          const definition = Tokenizer.prototype.def.call(this, source);
          if (!definition || !ADDRESS.test(definition.href)) return undefined;
          const { tag } = definition;
          if (defined.has(tag) || refused.has(tag)) return undefined;
          defined.add(tag);
          return definition;
        },
        reflink(source, links) {
          if (defined.size === 0) return false;
          let label = '';
          const watched = new Proxy(links, {
            get(all, tag: string) {
              label = tag;
              return all[tag];
            },
          });
          const token = Tokenizer.prototype.reflink.call(this, source, watched);
          if (token && token.type !== 'text') used.add(label);
          return token;
        },
      },
    },
    readWith(read) {
      [defined, used, refused] = [new Set(), new Set(), new Set()];
      const result = read();
      const unused = [...defined].filter((label) => !used.has(label));
      if (unused.length === 0) return result;
      [defined, refused] = [new Set(), new Set(unused)];
      return read();
    },
  };
}
