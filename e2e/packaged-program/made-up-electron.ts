import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { crc32 } from 'node:zlib';
// This package is installed as a dependency of the packager.
import { Data, NtExecutable, NtExecutableResource, Resource } from 'resedit';

const ROOT = join(import.meta.dirname, '../..');
const ENGLISH = { lang: 1033, codepage: 1200 };
/** Electron's own fuses: a mark to find them by, their version and number, and each one's state. */
const FUSES = Buffer.from('dL7pKGdnNz796PbbjQWNKmHXBZaB9tsX\x01\x09101100011', 'latin1');

/** Writes archives into a folder that are laid out like Electron's. Nothing in them runs. */
export function writeMadeUpElectron(folder: string): void {
  const { devDependencies } = JSON.parse(readFileSync(join(ROOT, 'package.json'), 'utf8')) as {
    devDependencies: { electron: string };
  };
  const contents = 'Electron.app/Contents';
  const helper = `${contents}/Frameworks/Electron Helper.app/Contents`;
  const mac = {
    [`${contents}/Info.plist`]: plistOf('Electron'),
    [`${contents}/MacOS/Electron`]: '',
    [`${contents}/Resources/default_app.asar`]: '',
    [`${contents}/Frameworks/Electron Framework.framework/Electron Framework`]: FUSES,
    [`${helper}/Info.plist`]: plistOf('Electron Helper'),
    [`${helper}/MacOS/Electron Helper`]: '',
  };
  const systems = {
    'win32-x64': { 'electron.exe': windowsProgram(), 'resources/default_app.asar': '' },
    'linux-x64': { electron: FUSES, 'resources/default_app.asar': '' },
    'darwin-x64': mac,
    'darwin-arm64': mac,
  };
  for (const [system, files] of Object.entries(systems)) {
    const archive = zipOf({ LICENSE: 'MIT', 'LICENSES.chromium.html': '', ...files });
    writeFileSync(join(folder, `electron-v${devDependencies.electron}-${system}.zip`), archive);
  }
}

const plistOf = (program: string) =>
  `<plist version="1.0"><dict><key>CFBundleExecutable</key><string>${program}</string>` +
  '<key>CFBundleIconFile</key><string>electron.icns</string></dict></plist>';

/** Returns a Windows program with a name and an icon that can be replaced, and with the fuses among its resources. */
function windowsProgram(): Buffer {
  const program = NtExecutable.createEmpty(false, false);
  const resources = NtExecutableResource.from(program);
  Resource.VersionInfo.create(ENGLISH.lang, {}, [
    { ...ENGLISH, values: { ProductName: 'Electron' } },
  ]).outputToResourceEntries(resources.entries);
  const icon = Data.IconFile.from(readFileSync(join(ROOT, 'packages/core/src/brand/program-icon.ico')));
  Resource.IconGroupEntry.replaceIconsForResource(resources.entries, 1, ENGLISH.lang, [icon.icons[0]!.data]);
  resources.entries.push({ type: 10, id: 1, ...ENGLISH, bin: new Uint8Array(FUSES).buffer });
  resources.outputResource(program);
  return Buffer.from(program.generate());
}

/** A zip archive whose files are stored as they are. */
function zipOf(files: Record<string, string | Buffer>): Buffer {
  const stored: Buffer[] = [];
  const listed: Buffer[] = [];
  let offset = 0;
  for (const [name, text] of Object.entries(files)) {
    const content = Buffer.from(text);
    const about = Buffer.alloc(26);
    about.writeUInt16LE(10, 0);
    about.writeUInt32LE(crc32(content), 10);
    about.writeUInt32LE(content.length, 14);
    about.writeUInt32LE(content.length, 18);
    about.writeUInt16LE(Buffer.byteLength(name), 22);
    const place = Buffer.alloc(14);
    place.writeUInt32LE(offset, 10);
    const file = Buffer.concat([Buffer.from('PK\x03\x04'), about, Buffer.from(name), content]);
    stored.push(file);
    listed.push(Buffer.from('PK\x01\x02\x0a\x00', 'latin1'), about, place, Buffer.from(name));
    offset += file.length;
  }
  const list = Buffer.concat(listed);
  const end = Buffer.alloc(22);
  end.write('PK\x05\x06', 'latin1');
  end.writeUInt16LE(stored.length, 8);
  end.writeUInt16LE(stored.length, 10);
  end.writeUInt32LE(list.length, 12);
  end.writeUInt32LE(offset, 16);
  return Buffer.concat([...stored, list, end]);
}
