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

/** The names between double braces, each once. */
const templatePlaceholders = (text: string): string[] => [
  ...new Set(Array.from(text.matchAll(new RegExp(PLACEHOLDER, "g")), ([, name]) => name)),
];

const isAutomatic = (name: string): name is AutoPlaceholder =>
  AUTO_PLACEHOLDERS.some((placeholder) => placeholder === name);

/** The placeholders that a template has to describe. */
export const customPlaceholders = (subject: string, body: string): string[] =>
  templatePlaceholders(`${subject}\n${body}`).filter((name) => !isAutomatic(name));

/** What the registers and the draft's own fields fill in. */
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

/** A paragraph's text with its values filled in, and bold where it says so. */
function templateRuns(text: string, filled: (name: string, look: object) => Run): Run[] {
  const [, quote = "", words = "", rest = text] =
    /^(["“]?)(RESOLVED THAT|RESOLVED FURTHER THAT)(.*)$/s.exec(text) ?? [];
  const spans = rest.split(/\*\*([^*]+)\*\*/).flatMap((span, index) => {
    const look = index % 2 ? B : {};
    return span.split(PLACEHOLDER).map((piece, at): Run => (at % 2 ? filled(piece, look) : [piece, look]));
  });
  return [[quote] as Run, [words, B] as Run, ...spans].filter(([piece]) => piece);
}

/** The paragraphs of a template's text, each with a blank line after it. Lines that begin with "-" or "•" are bullets. */
function paragraphs(body: string, runsOf: (text: string) => Run[]): DocBlock[] {
  return body.split(/\n[^\S\n]*\n\s*/).flatMap((paragraph) => {
    const lines = paragraph.split(LINE_BREAK).map((line) => line.trim());
    const blocks: DocBlock[] = [];
    let plain: string[] = [];
    const endPlain = () => {
      if (plain.length) blocks.push(P(runsOf(plain.join(" "))));
      plain = [];
    };
    for (const line of lines.filter(Boolean)) {
      const [, item] = /^[-•]\s+(.*)$/.exec(line) ?? [];
      if (item === undefined) {
        plain.push(line);
      } else {
        endPlain();
        blocks.push(P(runsOf(item), { bullet: true }));
      }
    }
    endPlain();
    return blocks.length ? [...blocks, E()] : [];
  });
}

/** Others than those of the meeting and the signature: a template may call its own as they are called. */
const keyOf = (name: string) => `f_${name}`;

const toDraftField = ({ k, l, t, o }: TemplateField): DraftField => ({
  k: keyOf(k),
  l,
  t: t === "number" ? "text" : t,
  mono: t === "number",
  o,
  wide: t === "textarea",
});

/** What a template asks about its meeting. */
function fieldsOfKind(kind: SecretarialTemplate["kind"]): (DraftSection | DraftField)[] {
  if (kind === "Resolution by circulation") {
    return [{ sec: "Resolution" }, { k: "mDate", l: "Date of passing of the resolution", t: "date" }];
  }
  return meetingFields(kind === "Board resolution" ? "Board meeting" : "General meeting", "meeting");
}

/** One of the firm's own resolutions, as it is drafted for a company. */
export function templateToDraft({ id, title, kind, subject, body, fields }: SecretarialTemplate): DraftDef {
  const labels = new Map(fields.map(({ k, l }) => [k, l]));
  return {
    k: `tpl:${id}`,
    title,
    fields: [
      ...fieldsOfKind(kind),
      ...(fields.length ? [{ sec: "Details" }, ...fields.map(toDraftField)] : []),
      ...SIGNER_FIELDS("resolution"),
    ],
    need: () => [
      ...(kind === "Resolution by circulation" ? ["mDate"] : ["mDate", "mTime", "venue"]),
      ...fields.map(({ k }) => keyOf(k)),
      ...SIGNER_NEED,
    ],
    init: initialCopyValues,
    auto(values, changed, ctx) {
      if (changed === "mDate") values.mDay = dayOf(values.mDate);
      signAuto(values, changed, ctx);
    },
    blocks(values, ctx) {
      const name = lhName(ctx, values.mDate);
      const known = autoValues(values, ctx);
      const runsOf = (text: string) =>
        templateRuns(text, (placeholder, look) =>
          ph(
            isAutomatic(placeholder) ? known[placeholder] : values[keyOf(placeholder)],
            labels.get(placeholder) ?? placeholder.replaceAll("_", " "),
            look,
          ),
        );
      const title = runsOf(`Subject: ${subject}`).map(
        ([text, marks]): Run => [text, { ...marks, b: true, u: true }],
      );
      return [
        copyHeading(kind, values, name),
        E(),
        ...(str(subject) ? [P(title), E()] : []),
        ...paragraphs(body, runsOf),
        ...copyEnding(values, name),
      ];
    },
    file: () => slugify(title) || "resolution",
  };
}
