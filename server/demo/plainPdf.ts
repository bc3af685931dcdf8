/** Creates a stream object, which contains data such as drawing commands or an image. */
export const createPdfStream = (entries: string, data: Buffer): Buffer =>
  Buffer.concat([
    Buffer.from(`<< ${entries} /Length ${data.length} >>\nstream\n`),
    data,
    Buffer.from("\nendstream"),
  ]);

/**
 * Creates a PDF with one A4 page. The drawing commands in `content` use one resource, such as a font or an image.
 * `resources` must refer to it as "5 0 R".
 */
export function createPdf(content: string, resources: string, resource: Buffer): Buffer {
  const objects = [
    Buffer.from("<< /Type /Catalog /Pages 2 0 R >>"),
    Buffer.from("<< /Type /Pages /Kids [3 0 R] /Count 1 >>"),
    Buffer.from(
      `<< /Type /Page /Parent 2 0 R /MediaBox [0 0 595 842] /Contents 4 0 R /Resources << ${resources} >> >>`,
    ),
    createPdfStream("", Buffer.from(content)),
    resource,
  ];
  let file = Buffer.from("%PDF-1.7\n");
  const offsets = objects.map((object, index) => {
    const offset = String(file.length).padStart(10, "0");
    file = Buffer.concat([file, Buffer.from(`${index + 1} 0 obj\n`), object, Buffer.from("\nendobj\n")]);
    return `${offset} 00000 n \n`;
  });
  const offsetTable = `xref\n0 6\n0000000000 65535 f \n${offsets.join("")}`;
  const trailer = `trailer\n<< /Size 6 /Root 1 0 R >>\nstartxref\n${file.length}\n%%EOF\n`;
  return Buffer.concat([file, Buffer.from(offsetTable + trailer)]);
}

/** Creates a page with a heading and lines. Only supports western characters, without "₹". */
export function createLetterPdf(heading: string, lines: readonly string[]): Buffer {
  const formatLine = (line: string) => `(${line.replace(/[\\()]/g, "\\$&")}) Tj`;
  const headingCommands = `/F1 18 Tf 72 740 Td ${formatLine(heading)} /F1 11 Tf 18 TL T*`;
  return createPdf(
    `BT ${headingCommands} ${lines.map((line) => `T* ${formatLine(line)}`).join(" ")} ET`,
    "/Font << /F1 5 0 R >>",
    Buffer.from("<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica >>"),
  );
}
