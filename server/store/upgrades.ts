import { randomUUID } from "node:crypto";
import type { Database } from "./database";

/**
 * What stored records need when their shape changes, oldest first. A file remembers how many it has had, so a step
 * is never changed or removed once it has been released.
 */
export const upgrades: ((database: Database) => void)[] = [
  // Who may read an entry of the log depends on the record that it is about.
  (database) => {
    const there = database.prepare("PRAGMA table_info(audit)").all() as { name: string }[];
    if (there.some(({ name }) => name === "aboutTable")) return;
    database.exec(`
      ALTER TABLE audit ADD COLUMN aboutTable TEXT;
      ALTER TABLE audit ADD COLUMN aboutId TEXT;
      UPDATE audit SET aboutTable = 'clients', aboutId = entityId WHERE entityType = 'client';`);
    for (const [entity, table] of [
      ["clientContact", "clientContacts"],
      ["clientAssignees", "clientAssignees"],
    ]) {
      database.exec(`UPDATE audit SET aboutTable = 'clients',
        aboutId = (SELECT json_extract(data, '$.clientId') FROM ${table} WHERE id = entityId)
        WHERE entityType = '${entity}'`);
    }
  },
  // A secret belongs to who stored it, and a group of clients isn't everybody's either.
  (database) =>
    database.exec(`
      UPDATE secrets SET data = json_set(data, '$.userId', (
        SELECT actorId FROM audit WHERE audit.firm = secrets.firm AND entityType = 'secret'
          AND entityId = secrets.id AND action = 'secret.created'));
      UPDATE audit SET aboutTable = 'secrets', aboutId = entityId WHERE entityType = 'secret';
      UPDATE audit SET aboutTable = 'clientGroups', aboutId = entityId WHERE entityType = 'clientGroup';
      UPDATE audit SET aboutTable = 'clientGroups',
        aboutId = (SELECT json_extract(data, '$.groupId') FROM clientGroupPortalContacts WHERE id = entityId)
        WHERE entityType = 'clientGroupPortalContact';`),
  // A record's history holds that of what lies under it.
  (database) =>
    database.exec(
      `CREATE INDEX "audit by what it is about" ON audit (firm, aboutId) WHERE aboutId IS NOT NULL`,
    ),
  // An entered code says who has entered it: by it an address or number is his.
  (database) =>
    database.exec(`
      DELETE FROM signInCodes WHERE json_extract(data, '$.used') = 0;
      UPDATE signInCodes SET data = json_set(json_remove(data, '$.codeHash'), '$.recipients', json((
        SELECT json_group_array(json_object(
          'userId', staff.id, 'firmId', staff.firm, 'to', json_extract(signInCodes.data, '$.identifier')))
        FROM staff WHERE staff.deleted = 0 AND json_extract(signInCodes.data, '$.identifier') IN
          (json_extract(staff.data, '$.email'), json_extract(staff.data, '$.mobile')))));`),
  // Conversations may be about a client, and name their last message: a list of thousands reads these at once.
  (database) =>
    database.exec(`
      UPDATE conversations SET data = json_set(data, '$.clientId', null, '$.lastMessageId', null);
      UPDATE conversations SET data = json_set(conversations.data, '$.lastMessageId', last.id)
        FROM (SELECT id, json_extract(data, '$.conversationId') AS conversationId,
          MAX(json_extract(data, '$.number')) FROM messages GROUP BY conversationId) AS last
        WHERE last.conversationId = conversations.id`),
  // Half of the log's size was what it is found by. An id is no other firm's, and most entries are about their own record.
  (database) =>
    database.exec(`DROP INDEX IF EXISTS "audit by entity"; DROP INDEX IF EXISTS "audit by actor";
      DROP INDEX IF EXISTS "audit by what it is about";`),
  // A firm knows these modules. Who took the rights on one of them from its Managers doesn't find them given back.
  (database) =>
    database.exec(`UPDATE firms SET data = json_set(data, '$.modules', json_array(
      'leads', 'clients', 'clientGroups', 'services', 'task', 'invoices', 'dsc', 'secretarial',
      'license', 'passwords', 'documents', 'team', 'compliance', 'reports', 'settings',
      'actionCenter', 'visitors', 'sprintPlanner', 'agents', 'whatsapp', 'timesheet',
      'attendanceLeave', 'recurring', 'billing', 'calendar', 'chat', 'todo', 'noticeManagement',
      'email', 'fileManager', 'salesDashboard'))`),
  // Documents that are out keep what they say. Those from before keep what they say on this day.
  (database) => {
    const held = (record: string, ...fields: string[]) =>
      `json_patch('{}', json_object(${fields.map((field) => `'${field}', ${record}.data -> '$.${field}'`)}))`;
    const address = ["addressLine1", "addressLine2", "city", "state", "pincode"];
    const seller = ["legalName", "tradeName", "businessEmail", "mobile", "gstin", "pan", ...address];
    const client = ["businessName", "gstin", "placeOfSupply", ...address];
    const account = ["bankName", "accountName", "accountNumber", "ifsc", "branch", "accountType"];
    database.exec(`
      WITH paid AS (
        SELECT entry.value FROM payments, json_each(data, '$.invoiceIds') AS entry WHERE deleted = 0
      ), converted AS (
        SELECT data ->> '$.convertedFromProformaId' FROM invoices WHERE deleted = 0
      )
      INSERT INTO invoiceParties (id, firm, data)
      SELECT document.id, document.firm, json_patch('{}', json_object(
        'id', document.id, 'invoiceId', document.id,
        'seller', json(${held("seller", ...seller)}), 'logo', seller.data -> '$.logo',
        'client', json(${held("client", ...client)}),
        'account', iif(account.id IS NULL, NULL, json(${held("account", ...account)}))))
      FROM invoices AS document
      JOIN billingOrgs AS seller ON seller.id = document.data ->> '$.billingOrgId'
      JOIN clients AS client ON client.id = document.data ->> '$.clientId'
      LEFT JOIN bankAccounts AS account ON account.id = (
        SELECT id FROM bankAccounts AS open
        WHERE deleted = 0 AND data ->> '$.billingOrgId' = seller.id
          AND (id = document.data ->> '$.bankAccountId' OR data ->> '$.isPrimary')
          AND document.data ->> '$.bankAccountId' IS NOT NULL
        ORDER BY id = document.data ->> '$.bankAccountId' DESC LIMIT 1)
      WHERE document.deleted = 0 AND (
        document.data ->> '$.sentAt' IS NOT NULL
        OR document.id IN paid OR document.data ->> '$.convertedFromProformaId' IN paid
        OR document.id IN converted)`);
  },
  // Of the daily jobs more than the last day is remembered: a clock that was wrong for a while has left one to come.
  (database) =>
    database.exec(`UPDATE firms SET data = json_set(data, '$.doneOn', json((
        SELECT json_group_object(key, json_array(value)) FROM json_each(data, '$.doneOn'))))
      WHERE data -> '$.doneOn' IS NOT NULL`),
  // Numbers are counted by what they begin with, and by who gave them under which GSTIN and name.
  (database) => {
    const given = database
      .prepare(`
        WITH given AS (
          SELECT invoices.firm, invoices.data ->> '$.billingOrgId' AS org,
            invoices.data ->> '$.documentNumber' AS number, said.data -> '$.seller' AS seller
            FROM invoices LEFT JOIN invoiceParties AS said ON said.id = invoices.id
          UNION ALL SELECT firm, data ->> '$.billingOrgId', data ->> '$.documentNumber', NULL FROM payments
          UNION ALL SELECT firm, substr(old.key, 1, 36), old.value, NULL
            FROM invoices, json_each(data, '$.numbers') AS old)
        SELECT given.firm, org AS billingOrgId, coalesce(seller, data) ->> '$.gstin' AS gstin,
          coalesce(seller, data) ->> '$.legalName' AS legalName,
          rtrim(number, '0123456789') AS series,
          MAX(CAST(substr(number, length(rtrim(number, '0123456789')) + 1) AS INTEGER)) AS last
        FROM given JOIN billingOrgs ON billingOrgs.id = org GROUP BY given.firm, org, gstin, legalName, series`)
      .all() as ({ firm: string; gstin: string | null } & object)[];
    database.exec("DELETE FROM documentSeries");
    const add = database.prepare("INSERT INTO documentSeries (id, firm, data) VALUES (?, ?, ?)");
    for (const { firm, gstin, ...series } of given) {
      const id = randomUUID();
      add.run(id, firm, JSON.stringify({ id, ...series, gstin: gstin ?? undefined }));
    }
  },
  // Whom a client was given to sees it by that alone. Whoever was taken off it doesn't any more, and all others can be.
  (database) => {
    const given = database
      .prepare(`
        SELECT clients.firm, clients.id AS clientId, clients.data ->> '$.assignedTo' AS userId, wasTakenOff
        FROM clients LEFT JOIN (
          SELECT data ->> '$.clientId' AS clientId, data ->> '$.userId' AS userId, MIN(deleted) AS wasTakenOff
          FROM clientAssignees GROUP BY 1, 2) AS link
        ON link.clientId = clients.id AND link.userId = clients.data ->> '$.assignedTo'
        WHERE clients.deleted = 0 AND clients.data ->> '$.assignedTo' IS NOT NULL`)
      .all() as { firm: string; clientId: string; userId: string; wasTakenOff: 0 | 1 | null }[];
    const free = database.prepare("UPDATE clients SET data = json_remove(data, '$.assignedTo') WHERE id = ?");
    const add = database.prepare("INSERT INTO clientAssignees (id, firm, data) VALUES (?, ?, ?)");
    for (const { firm, wasTakenOff, ...link } of given) {
      const id = randomUUID();
      if (wasTakenOff) free.run(link.clientId);
      else if (wasTakenOff === null) add.run(id, firm, JSON.stringify({ id, ...link, role: "Assignee" }));
    }
  },
];
