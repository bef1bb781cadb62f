import { cpus, totalmem, type } from 'node:os';
import { judge, type Figure } from './figure';

const SYSTEMS: Record<string, string> = { Darwin: 'macOS', Windows_NT: 'Windows' };

/** Describes this computer for `docs/speed.md`. */
export function machineWords(): string {
  const gigabytes = Math.round(totalmem() / 2 ** 30);
  return `${cpus().length} × ${cpus()[0]!.model.trim()}, ${gigabytes} GB, ${SYSTEMS[type()] ?? type()}`;
}

/**
 * Returns the page with the new figures of one bench. Each bench has its own section with a date, in alphabetical order
 * after the introduction, so the sections of the other benches stay as they are.
 */
export function withFigures(
  page: string,
  name: string,
  figures: readonly Figure[],
  measured: string,
): string {
  const [words, ...sections] = page.split(/^(?=## )/m);
  const isOther = (section: string) => !section.startsWith(`## ${name}\n`);
  const rows = figures.map((figure) => {
    const { judged, isWithin } = judge(figure);
    const ratio = figure.against ? `${judged.toFixed(2)} × ${figure.against.name}` : '';
    const verdict = isWithin === undefined ? '' : `${figure.most}${isWithin ? '' : ' **exceeded**'}`;
    return `| ${figure.name} | ${Math.round(figure.value).toLocaleString('en')} ${figure.unit} | ${ratio} | ${verdict} |\n`;
  });
  const section = `## ${name}\n\n${measured}\n\n| what | measured | ratio | limit |\n| --- | ---: | --- | --- |\n${rows.join('')}\n`;
  return [words, ...[...sections.filter(isOther), section].sort()].join('');
}
