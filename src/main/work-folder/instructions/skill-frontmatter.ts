export interface SkillFrontmatter {
  name?: string;
  description?: string;
}

/**
 * Reads `name` and `description` between the two "---" lines at the beginning of a `SKILL.md`. This is not a complete
 * YAML parser.
 */
export function skillFrontmatterOf(text: string): SkillFrontmatter {
  const lines = text.split(/\r?\n/);
  const end = lines.findIndex((line, index) => index > 0 && line.trim() === '---');
  // `trim` also removes a byte order mark.
  if (lines[0]?.trim() !== '---') return {};

  const found: SkillFrontmatter = {};
  for (let at = 1; at < end; at++) {
    const key = (['name', 'description'] as const).find((each) => lines[at]!.startsWith(`${each}:`));
    if (!key) continue;
    let value = lines[at]!.slice(key.length + 1).trim();
    if (/^[>|][+-]?$/.test(value)) {
      const block: string[] = [];
      while (at + 1 < end && /^\s+\S/.test(lines[at + 1]!)) block.push(lines[++at]!.trim());
      value = block.join(' ');
    }
    found[key] = unquoted(value);
  }
  return found;
}

const unquoted = (value: string) => /^(["'])(.*)\1$/s.exec(value)?.[2] ?? value;
