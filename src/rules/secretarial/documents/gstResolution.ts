import { listOptions } from "@/rules/secretarial/common/masterLists";
import type { RulesContext } from "@/rules/secretarial/common/model";
import { str } from "@/rules/secretarial/common/textAndNumbers";
import { boardNow } from "@/rules/secretarial/registers/directorsNow";
import { B, dayOf, E, oneLine, P, ph, upper } from "./blocks";
import { copyEnding, copyHeading, initialCopyValues, meetingFields, registeredOffice } from "./certifiedCopy";
import { type DraftDef, type DraftValues, OTHER_PERSON } from "./drafts";
import { lhName } from "./letterheads";
import { hasCSNow, SIGNER_FIELDS, SIGNER_NEED, signAuto } from "./signing";

const hasNonDirectorSignatory = ({ sig }: DraftValues) => sig === OTHER_PERSON;
const findDirector = (ctx: RulesContext, name: unknown) =>
  boardNow(ctx).find((director) => str(director.name) === str(name));

const AUTHORISED_ACTS = [
  "sign, verify and file the application for GST registration (Form GST REG-01) and any amendment of it, with the supporting documents, on the GST Common Portal;",
  "sign and file all returns, statements, forms, declarations, replies and other documents under the GST laws, using a Digital Signature Certificate (DSC) or an Electronic Verification Code (EVC);",
  "represent the Company before the GST authorities, attend hearings, give clarifications and receive notices, orders and correspondence;",
  "appoint GST practitioners, consultants or advocates, if required, and sign their authorisations; and",
  "do all such acts, deeds, matters and things as may be needed to give effect to this resolution.",
];

/** The board resolution to register for the Goods and Services Tax (GST), and to appoint a signatory for it. */
export const GST_RESOLUTION: DraftDef = {
  k: "gst",
  title: "Board resolution: GST registration and authorised signatory",
  fields: [
    ...meetingFields("Board meeting", "board meeting"),
    { sec: "GST registration" },
    {
      k: "state",
      l: "State for GST registration",
      t: "text",
      list: (ctx) => listOptions(ctx, "states"),
    },
    { k: "place", l: "Principal place of business", t: "textarea", wide: true },
    { sec: "Authorised signatory" },
    {
      k: "sig",
      l: "Authorised signatory (select a director, or choose another person)",
      t: "select",
      dir: "dir",
      other: true,
      wide: true,
    },
    {
      k: "sigName",
      l: "Name of the authorised signatory",
      t: "text",
      wide: true,
      show: hasNonDirectorSignatory,
    },
    {
      k: "sigSal",
      l: "Title",
      t: "select",
      // The director's title in the register may be missing in the firm's current list.
      o: ({ sig }, ctx) => {
        const own = str(findDirector(ctx, sig)?.salutation);
        return [...new Set([...(own ? [own] : []), ...listOptions(ctx, "salutations")])];
      },
    },
    { k: "sigDes", l: "Designation", t: "text", hint: "Required for a person who is not a director." },
    {
      k: "sigDin",
      l: "DIN",
      t: "text",
      mono: true,
      show: (values) => !!values.sig && !hasNonDirectorSignatory(values),
    },
    {
      k: "sigPan",
      l: "PAN",
      t: "text",
      mono: true,
      show: hasNonDirectorSignatory,
      hint: "Required for a person who is not a director.",
    },
    ...SIGNER_FIELDS("resolution"),
  ],
  need: (values) => [
    ...["mDate", "mTime", "venue", "state", "place", "sig"],
    ...(hasNonDirectorSignatory(values) ? ["sigName", "sigDes", "sigPan"] : ["sigDes", "sigDin"]),
    ...SIGNER_NEED,
  ],
  check: (values) =>
    hasNonDirectorSignatory(values) && str(values.sigPan) && !/^[A-Z]{5}\d{4}[A-Z]$/i.test(str(values.sigPan))
      ? "The PAN is not in the format AAAAA9999A."
      : "",
  init: (ctx) => ({ ...initialCopyValues(ctx), place: registeredOffice(ctx) }),
  auto(values, changed, ctx) {
    if (changed === "mDate") values.mDay = dayOf(values.mDate);
    if (changed === "sig") {
      const director = findDirector(ctx, values.sig);
      values.sigSal = str(director?.salutation);
      values.sigDes = str(director?.designation);
      values.sigDin = str(director?.din);
      if (!director && !hasNonDirectorSignatory(values)) values.sigPan = "";
    }
    signAuto(values, changed, ctx);
  },
  blocks(values, ctx) {
    const { state, place, sig, sigName, sigSal, sigDes, sigDin, sigPan } = values;
    const name = lhName(ctx, values.mDate);
    const signatory = hasNonDirectorSignatory(values) ? sigName : sig;
    const number = hasNonDirectorSignatory(values)
      ? ([[" (PAN: "], ph(upper(sigPan), "PAN")] as const)
      : ([[" (DIN: "], ph(sigDin, "DIN")] as const);
    return [
      copyHeading("Board resolution", values, name),
      E(),
      P([
        [
          "Subject: Registration under the Goods and Services Tax Act, 2017 and appointment of Authorised Signatory",
          { b: true, u: true },
        ],
      ]),
      E(),
      P([
        ["“"],
        ["RESOLVED THAT", B],
        [
          " pursuant to the provisions of the Central Goods and Services Tax Act, 2017, the Integrated Goods and Services Tax Act, 2017, the ",
        ],
        ph(state, "State"),
        [
          " Goods and Services Tax Act, 2017 and the rules made thereunder, the consent of the Board be and is hereby accorded to apply for and obtain GST registration for the Company's place of business at ",
        ],
        ph(oneLine(place), "address of principal place of business"),
        [" in the State of "],
        ph(state, "State"),
        [", and for such additional places of business as may be required."],
      ]),
      E(),
      P([
        ["RESOLVED FURTHER THAT", B],
        [` ${str(sigSal) || "Mr./Ms."} `],
        ph(signatory, "Name"),
        [", "],
        ph(sigDes, "Designation"),
        ...number,
        [
          "), be and is hereby appointed as the Authorised Signatory of the Company for the purposes of GST and authorised, on behalf of the Company, to:",
        ],
      ]),
      ...AUTHORISED_ACTS.map((item) => P([[item]], { bullet: true })),
      E(),
      P([
        ["RESOLVED FURTHER THAT", B],
        [
          ` a certified true copy of this resolution, signed by any Director${
            hasCSNow(ctx) ? " or the Company Secretary" : ""
          } of the Company, be furnished to the GST authorities or any other person concerned, who are requested to act on it.”`,
        ],
      ]),
      ...copyEnding(values, name),
    ];
  },
  file: () => "gst-resolution",
};
