/*
 * Writes public/han-pinyin.json, from which sign-up makes usernames of Chinese names: for each toneless reading its
 * characters. Run it again (`node build/makeHanPinyin.ts`) after an update of the data package.
 */
import { writeFileSync } from "node:fs";
import { pinyin } from "pinyin-pro";

const TABLE_FILE = new URL("../public/han-pinyin.json", import.meta.url);
const NO_READING = "兙兡嗧桛烪瓧瓰瓱瓼甅";
const LATER_CHARACTERS = "鿃鿍鿎鿏鿔鿕鿫鿬鿭";

/** One reading where the package prefers another, and those it lacks, after the Unicode database. */
const OWN_READINGS = `
  长zhang 乥hu 乲zi 兛qian 兝fen 兞mao 兣li 兺fen 匁wen 厼er 叾liao 哛fen 唜mo 唟qu 喸bu 囕lan 夞wai 巼ba 怾zhi 旕yu 朩deng
  朰mu 栍sheng 椧ming 猠dian 瓩qian 瓲wa 瓸bai 硛yi 硳chi 穒he 縇xuan 莻gong 虄sa 襨dui 覅fiao 迲qu 闏feng 黁nun 龥yu
  鿃shan 鿔ge 鿕dan 鿫ao 鿬tian 鿭ni
`;

const ownReadings = new Map(
  OWN_READINGS.trim()
    .split(/\s+/)
    .map(([character = "", ...reading]) => [character, reading.join("")]),
);

function* tableCharacters(): Generator<string> {
  for (let code = 0x4e00; code <= 0x9fa5; code += 1) {
    const character = String.fromCodePoint(code);
    if (!NO_READING.includes(character)) yield character;
  }
  yield* LATER_CHARACTERS;
}

const charactersOfReading: Record<string, string> = {};
for (const character of tableCharacters()) {
  const reading = ownReadings.get(character) ?? pinyin(character, { toneType: "none" }).replace("ü", "u");
  if (!/^[a-z]{1,6}$/.test(reading)) throw new Error(`No reading for ${character}: ${reading}`);
  charactersOfReading[reading] = (charactersOfReading[reading] ?? "") + character;
}
writeFileSync(TABLE_FILE, `${JSON.stringify(charactersOfReading)}\n`);

const count = Object.values(charactersOfReading).reduce((sum, characters) => sum + characters.length, 0);
console.info(`${count} characters, ${Object.keys(charactersOfReading).length} readings`);
