import { randomUUID } from "node:crypto";
import type { Database } from "./database";

/**
 * Changes to the database for new versions of the server, the oldest first. The database stores how many have been
 * applied, so a released one must never be changed or removed.
 */
export const upgrades: ((database: Database) => void)[] = [
  // Adds to each audit entry the record that it is about, which decides who may read the entry.
  (database) => {
    const columns = database.prepare("PRAGMA table_info(audit)").all() as { name: string }[];
    if (columns.some(({ name }) => name === "aboutTable")) return;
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
  // Adds the owner to secrets. Audit entries about secrets and client groups are now limited to users who may see
  // these.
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
  // Adds an index for a record's history, which includes that of its child records.
  (database) =>
    database.exec(
      `CREATE INDEX "audit by what it is about" ON audit (firm, aboutId) WHERE aboutId IS NOT NULL`,
    ),
  // Adds the recipients to used one-time codes, because a used code proves that an address or number belongs to its
  // user. Unused codes are deleted.
  (database) =>
    database.exec(`
      DELETE FROM signInCodes WHERE json_extract(data, '$.used') = 0;
      UPDATE signInCodes SET data = json_set(json_remove(data, '$.codeHash'), '$.recipients', json((
        SELECT json_group_array(json_object(
          'userId', staff.id, 'firmId', staff.firm, 'to', json_extract(signInCodes.data, '$.identifier')))
        FROM staff WHERE staff.deleted = 0 AND json_extract(signInCodes.data, '$.identifier') IN
          (json_extract(staff.data, '$.email'), json_extract(staff.data, '$.mobile')))));`),
  // Adds the client and the last message to conversations. A list of thousands of conversations can then load all last
  // messages together.
  (database) =>
    database.exec(`
      UPDATE conversations SET data = json_set(data, '$.clientId', null, '$.lastMessageId', null);
      UPDATE conversations SET data = json_set(conversations.data, '$.lastMessageId', last.id)
        FROM (SELECT id, json_extract(data, '$.conversationId') AS conversationId,
          MAX(json_extract(data, '$.number')) FROM messages GROUP BY conversationId) AS last
        WHERE last.conversationId = conversations.id`),
  // Removes indexes that took up half of the audit log's size. Smaller ones are created instead: ids are unique across
  // firms, and most entries are about their own record.
  (database) =>
    database.exec(`DROP INDEX IF EXISTS "audit by entity"; DROP INDEX IF EXISTS "audit by actor";
      DROP INDEX IF EXISTS "audit by what it is about";`),
  // Marks these modules as known to all existing firms. Otherwise, managers would get back rights that their firm has
  // removed.
  (database) =>
    database.exec(`UPDATE firms SET data = json_set(data, '$.modules', json_array(
      'leads', 'clients', 'clientGroups', 'services', 'task', 'invoices', 'dsc', 'secretarial',
      'license', 'passwords', 'documents', 'team', 'compliance', 'reports', 'settings',
      'actionCenter', 'visitors', 'sprintPlanner', 'agents', 'whatsapp', 'timesheet',
      'attendanceLeave', 'recurring', 'billing', 'calendar', 'chat', 'todo', 'noticeManagement',
      'email', 'fileManager', 'salesDashboard'))`),
  // Stores the seller and the client as they appear on each issued document. Older documents get the current data.
  (database) => {
    const selectFields = (record: string, ...fields: string[]) =>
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
        'seller', json(${selectFields("seller", ...seller)}), 'logo', seller.data -> '$.logo',
        'client', json(${selectFields("client", ...client)}),
        'account', iif(account.id IS NULL, NULL, json(${selectFields("account", ...account)}))))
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
  // Stores several days for each daily job, not only the last one: that day may be in the future if the clock was wrong
  // for a while.
  (database) =>
    database.exec(`UPDATE firms SET data = json_set(data, '$.doneOn', json((
        SELECT json_group_object(key, json_array(value)) FROM json_each(data, '$.doneOn'))))
      WHERE data -> '$.doneOn' IS NOT NULL`),
  // Stores the last document number by prefix, billing organisation, GSTIN and name.
  (database) => {
    const rows = database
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
    const insert = database.prepare("INSERT INTO documentSeries (id, firm, data) VALUES (?, ?, ?)");
    for (const { firm, gstin, ...series } of rows) {
      const id = randomUUID();
      insert.run(id, firm, JSON.stringify({ id, ...series, gstin: gstin ?? undefined }));
    }
  },
  // `assignedTo` lets a member see a client even without an assignment. It is cleared if the member was removed from
  // the client before. If the member never had an assignment, one is added, which can be removed later.
  (database) => {
    const rows = database
      .prepare(`
        SELECT clients.firm, clients.id AS clientId, clients.data ->> '$.assignedTo' AS userId, wasTakenOff
        FROM clients LEFT JOIN (
          SELECT data ->> '$.clientId' AS clientId, data ->> '$.userId' AS userId, MIN(deleted) AS wasTakenOff
          FROM clientAssignees GROUP BY 1, 2) AS link
        ON link.clientId = clients.id AND link.userId = clients.data ->> '$.assignedTo'
        WHERE clients.deleted = 0 AND clients.data ->> '$.assignedTo' IS NOT NULL`)
      .all() as { firm: string; clientId: string; userId: string; wasTakenOff: 0 | 1 | null }[];
    const removeAssignedTo = database.prepare(
      "UPDATE clients SET data = json_remove(data, '$.assignedTo') WHERE id = ?",
    );
    const insert = database.prepare("INSERT INTO clientAssignees (id, firm, data) VALUES (?, ?, ?)");
    for (const { firm, wasTakenOff, ...link } of rows) {
      const id = randomUUID();
      if (wasTakenOff) removeAssignedTo.run(link.clientId);
      else if (wasTakenOff === null) insert.run(id, firm, JSON.stringify({ id, ...link, role: "Assignee" }));
    }
  },
];
