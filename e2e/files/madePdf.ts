interface PdfOptions {
  pages?: number;
  /** Further entries of the catalogue, and of the trailer. */
  catalogue?: string;
  trailer?: string;
  /** In a font that the file doesn't bring along, and an encoding that the reader has to know. */
  chinese?: string;
  /** Fills each page, in place of the text. */
  scan?: keyof typeof SCANS;
}

/** Eight pixels square, packed as scanners do it: black as a fax, and middle grey as JPEG 2000. */
const SCANS = {
  fax: {
    form: "/BitsPerComponent 1 /Filter [/ASCIIHexDecode /CCITTFaxDecode] /DecodeParms [null << /K -1 /Columns 8 >>]",
    hex: "26a2fffe002002",
  },
  jpeg2000: {
    form: "/BitsPerComponent 8 /Filter [/ASCIIHexDecode /JPXDecode]",
    hex: `ff4f ff51 0029 0000 ${"00000008 00000008 00000000 00000000 ".repeat(2)} 0001 070101
ff52 000c 00000001000004040001 ff5c 0004 4040 ff90 000a 0000 0000000f 0001 ff93 00 ffd9`,
  },
};

const pictureOf = ({ form, hex }: { form: string; hex: string }) =>
  `<< /Subtype /Image /Width 8 /Height 8 /ColorSpace /DeviceGray ${form} /Length ${hex.length + 1} >>\nstream\n${hex}>\nendstream`;

const HELVETICA = "<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica >>";
const SONG = `<< /Type /Font /Subtype /Type0 /BaseFont /STSong-Light /Encoding /UniGB-UCS2-H /DescendantFonts [
<< /Type /Font /Subtype /CIDFontType0 /BaseFont /STSong-Light
/CIDSystemInfo << /Registry (Adobe) /Ordering (GB1) /Supplement 4 >>
/FontDescriptor << /Type /FontDescriptor /FontName /STSong-Light /Flags 6 >> >> ] >>`;

/** For `trailer`: only a password that nobody knows opens the file. */
export const LOCKED = `/ID [<01> <01>] /Encrypt << /Filter /Standard /V 1 /R 2 /P -4 /O <${"ab".repeat(32)}> /U <${"cd".repeat(32)}> >>`;

/** A4 pages of text in a standard font that isn't embedded. */
export function makePdf({ pages = 1, catalogue = "", trailer = "", chinese, scan }: PdfOptions = {}): Buffer {
  const numbers = Array.from({ length: pages }, (_, index) => index + 1);
  const objects = [
    `<< /Type /Catalog /Pages 2 0 R ${catalogue} >>`,
    `<< /Type /Pages /Count ${pages} /Kids [${numbers.map((number) => `${2 + 2 * number} 0 R`).join(" ")}]
/MediaBox [0 0 595 842] /Resources << /${scan ? "XObject" : "Font"} << /F1 3 0 R >> >> >>`,
    scan ? pictureOf(SCANS[scan]) : chinese ? SONG : HELVETICA,
    ...numbers.flatMap((number) => {
      const lines = "(The harbour plan needs one more look before we hand it over on Friday.) ' ".repeat(40);
      const words = chinese
        ? `<${Buffer.from(chinese, "utf16le").swap16().toString("hex")}> Tj`
        : `(Page ${number}) Tj /F1 13 Tf 17 TL T* ${lines}`;
      const stream = scan ? "595 0 0 842 0 0 cm /F1 Do" : `BT /F1 32 Tf 60 770 Td ${words} ET`;
      return [
        `<< /Type /Page /Parent 2 0 R /Contents ${3 + 2 * number} 0 R >>`,
        `<< /Length ${stream.length} >>\nstream\n${stream}\nendstream`,
      ];
    }),
  ];
  let file = "%PDF-1.4\n";
  let table = `xref\n0 ${objects.length + 1}\n0000000000 65535 f \n`;
  for (const [index, object] of objects.entries()) {
    table += `${String(file.length).padStart(10, "0")} 00000 n \n`;
    file += `${index + 1} 0 obj\n${object}\nendobj\n`;
  }
  const end = `trailer\n<< /Size ${objects.length + 1} /Root 1 0 R ${trailer} >>\nstartxref\n${file.length}\n%%EOF`;
  return Buffer.from(file + table + end);
}
