/** An object of a PDF that carries data. */
export const createPdfStream = (entries: string, data: Buffer): Buffer =>
  Buffer.concat([
    Buffer.from(`<< ${entries} /Length ${data.length} >>\nstream\n`),
    data,
    Buffer.from("\nendstream"),
  ]);

/** A PDF of one A4 page. `content` draws with one `resource`, which `resources` names as "5 0 R". */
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
  const places = objects.map((object, index) => {
    const place = String(file.length).padStart(10, "0");
    file = Buffer.concat([file, Buffer.from(`${index + 1} 0 obj\n`), object, Buffer.from("\nendobj\n")]);
    return `${place} 00000 n \n`;
  });
  const table = `xref\n0 6\n0000000000 65535 f \n${places.join("")}`;
  const end = `trailer\n<< /Size 6 /Root 1 0 R >>\nstartxref\n${file.length}\n%%EOF\n`;
  return Buffer.concat([file, Buffer.from(table + end)]);
}

/** A heading with lines below it. It has no letters beyond the western ones, and no "₹". */
export function createLetterPdf(heading: string, lines: readonly string[]): Buffer {
  const write = (line: string) => `(${line.replace(/[\\()]/g, "\\$&")}) Tj`;
  const text = `/F1 18 Tf 72 740 Td ${write(heading)} /F1 11 Tf 18 TL T*`;
  return createPdf(
    `BT ${text} ${lines.map((line) => `T* ${write(line)}`).join(" ")} ET`,
    "/Font << /F1 5 0 R >>",
    Buffer.from("<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica >>"),
  );
}
