import { AUTO_PLACEHOLDERS, type AutoPlaceholder } from "@/contract/constants/secretarialTemplates";
import type { SecretarialTemplate, TemplateField } from "@/contract/secretarialTemplates";
import type { RulesContext } from "@/rules/secretarial/common/model";
import { str } from "@/rules/secretarial/common/textAndNumbers";
import { B, type DocBlock, dayOf, E, fmtT, LINE_BREAK, longD, oneLine, P, ph, type Run } from "./blocks";
import { copyEnding, copyHeading, initialCopyValues, meetingFields } from "./certifiedCopy";
import type { DraftDef, DraftField, DraftSection, DraftValues } from "./drafts";
import { letterheadData, lhName } from "./letterheads";
import { SIGNER_FIELDS, SIGNER_NEED, signAuto } from "./signing";
import { slugify } from "./slugify";

const PLACEHOLDER = /\{\{\s*([a-z][a-z0-9_]*)\s*\}\}/;

/** The names of the placeholders in a text, such as "bank_name" for "{{bank_name}}". Each name is returned once. */
const templatePlaceholders = (text: string): string[] => [
  ...new Set(Array.from(text.matchAll(new RegExp(PLACEHOLDER, "g")), ([, name]) => name)),
];

const isAutomatic = (name: string): name is AutoPlaceholder =>
  AUTO_PLACEHOLDERS.some((placeholder) => placeholder === name);

/** The placeholders for which a template needs its own fields, because they aren't filled in automatically. */
export const customPlaceholders = (subject: string, body: string): string[] =>
  templatePlaceholders(`${subject}\n${body}`).filter((name) => !isAutomatic(name));

/** The values of the placeholders that are filled in automatically in all templates. */
function autoValues(values: DraftValues, ctx: RulesContext): Record<AutoPlaceholder, string> {
  const { mDate, mTime, venue, signer, signDes, signDin, signAddr } = values;
  const { name, cin, address } = letterheadData(ctx, mDate);
  return {
    company_name: name,
    cin,
    registered_office: address,
    meeting_date: longD(mDate),
    meeting_day: dayOf(mDate),
    meeting_time: fmtT(mTime),
    venue: oneLine(venue),
    signatory_name: str(signer),
    signatory_designation: str(signDes),
    signatory_din: str(signDin),
    signatory_address: oneLine(signAddr),
  };
}

/**
 * Fills in the placeholders of a paragraph. Text between "**" is bold, and so is "RESOLVED THAT" at the beginning.
 * `createRun` returns the value of a placeholder with the given formatting.
 */
function templateRuns(text: string, createRun: (name: string, marks: object) => Run): Run[] {
  const [, quote = "", opening = "", rest = text] =
    /^(["“]?)(RESOLVED THAT|RESOLVED FURTHER THAT)(.*)$/s.exec(text) ?? [];
  const spans = rest.split(/\*\*([^*]+)\*\*/).flatMap((span, index) => {
    const marks = index % 2 ? B : {};
    return span
      .split(PLACEHOLDER)
      .map((piece, pieceIndex): Run => (pieceIndex % 2 ? createRun(piece, marks) : [piece, marks]));
  });
  return [[quote] as Run, [opening, B] as Run, ...spans].filter(([piece]) => piece);
}

/** Divides a template's text into paragraphs, each followed by a blank line. Lines with "-" or "•" are bullets. */
function paragraphs(body: string, toRuns: (text: string) => Run[]): DocBlock[] {
  return body.split(/\n[^\S\n]*\n\s*/).flatMap((paragraph) => {
    const lines = paragraph.split(LINE_BREAK).map((line) => line.trim());
    const blocks: DocBlock[] = [];
    let plainLines: string[] = [];
    const finishParagraph = () => {
      if (plainLines.length) blocks.push(P(toRuns(plainLines.join(" "))));
      plainLines = [];
    };
    for (const line of lines.filter(Boolean)) {
      const [, item] = /^[-•]\s+(.*)$/.exec(line) ?? [];
      if (item === undefined) {
        plainLines.push(line);
      } else {
        finishParagraph();
        blocks.push(P(toRuns(item), { bullet: true }));
      }
    }
    finishParagraph();
    return blocks.length ? [...blocks, E()] : [];
  });
}

/** The prefix distinguishes a template's own fields from those about the meeting and the signature. */
const fieldKey = (name: string) => `f_${name}`;

const toDraftField = ({ k, l, t, o }: TemplateField): DraftField => ({
  k: fieldKey(k),
  l,
  t: t === "number" ? "text" : t,
  mono: t === "number",
  o,
  wide: t === "textarea",
});

/** The fields about the meeting that passes the resolution. A resolution by circulation has only a date. */
function meetingFieldsFor(kind: SecretarialTemplate["kind"]): (DraftSection | DraftField)[] {
  if (kind === "Resolution by circulation") {
    return [{ sec: "Resolution" }, { k: "mDate", l: "Date of passing of the resolution", t: "date" }];
  }
  return meetingFields(kind === "Board resolution" ? "Board meeting" : "General meeting", "meeting");
}

/** Creates the form and the document for one of the firm's own templates. */
export function templateToDraft({ id, title, kind, subject, body, fields }: SecretarialTemplate): DraftDef {
  const labels = new Map(fields.map(({ k, l }) => [k, l]));
  return {
    k: `tpl:${id}`,
    title,
    fields: [
      ...meetingFieldsFor(kind),
      ...(fields.length ? [{ sec: "Details" }, ...fields.map(toDraftField)] : []),
      ...SIGNER_FIELDS("resolution"),
    ],
    need: () => [
      ...(kind === "Resolution by circulation" ? ["mDate"] : ["mDate", "mTime", "venue"]),
      ...fields.map(({ k }) => fieldKey(k)),
      ...SIGNER_NEED,
    ],
    init: initialCopyValues,
    auto(values, changed, ctx) {
      if (changed === "mDate") values.mDay = dayOf(values.mDate);
      signAuto(values, changed, ctx);
    },
    blocks(values, ctx) {
      const name = lhName(ctx, values.mDate);
      const automaticValues = autoValues(values, ctx);
      const toRuns = (text: string) =>
        templateRuns(text, (placeholder, marks) =>
          ph(
            isAutomatic(placeholder) ? automaticValues[placeholder] : values[fieldKey(placeholder)],
            labels.get(placeholder) ?? placeholder.replaceAll("_", " "),
            marks,
          ),
        );
      const title = toRuns(`Subject: ${subject}`).map(
        ([text, marks]): Run => [text, { ...marks, b: true, u: true }],
      );
      return [
        copyHeading(kind, values, name),
        E(),
        ...(str(subject) ? [P(title), E()] : []),
        ...paragraphs(body, toRuns),
        ...copyEnding(values, name),
      ];
    },
    file: () => slugify(title) || "resolution",
  };
}
