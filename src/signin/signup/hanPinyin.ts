/** The toneless reading of each Han character that the table knows. */
export type PinyinTable = ReadonlyMap<string, string>;

/** Served beside the app under a name that no release changes, so that a page from before an update still finds it. */
const TABLE_ADDRESS = `${import.meta.env.BASE_URL}han-pinyin.json`;
const TABLE_RANGE = /[\u4e00-\u9fed]/;

const NO_TABLE: PinyinTable = new Map();
let loading: Promise<PinyinTable> | undefined;

/** Loaded when first needed. A failed load is dropped, so that the next try loads again. */
function loadHanPinyinTable(): Promise<PinyinTable> {
  loading ??= fetchTable().catch((error: unknown) => {
    loading = undefined;
    throw error;
  });
  return loading;
}

/** Most names have no Han character: then no table is fetched. */
export async function pinyinTableFor(name: string): Promise<PinyinTable> {
  return TABLE_RANGE.test(name) ? loadHanPinyinTable() : NO_TABLE;
}

async function fetchTable(): Promise<PinyinTable> {
  const response = await fetch(TABLE_ADDRESS);
  if (!response.ok) throw new Error(`fetch of the pinyin table failed: ${response.status}`);
  const charactersOfReading: Record<string, string> = await response.json();
  const table = new Map<string, string>();
  for (const [reading, characters] of Object.entries(charactersOfReading)) {
    for (const character of characters) table.set(character, reading);
  }
  return table;
}

/** Each run of Han characters becomes words of two syllables, the last of three where the count is odd. */
export function hanToPinyin(text: string, table: PinyinTable): string {
  let result = "";
  let run: string[] = [];
  const closeRun = () => {
    if (run.length > 0) result += ` ${pinyinWords(run).join(" ")} `;
    run = [];
  };
  for (const character of text) {
    const reading = table.get(character);
    if (reading) run.push(reading);
    else {
      closeRun();
      result += character;
    }
  }
  closeRun();
  return result;
}

function pinyinWords(readings: string[]): string[] {
  const words: string[] = [];
  for (let start = 0; start < readings.length;) {
    const left = readings.length - start;
    const size = left <= 3 ? left : 2;
    words.push(readings.slice(start, start + size).join(""));
    start += size;
  }
  return words;
}
