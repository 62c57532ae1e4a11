// Listing and signing contracts, and their PDFs. A contract is open to its owner only, and not to staff.
import {
  CODE_CHECK_NEEDED,
  CONTRACT_CLOSED,
  contractStatus,
  isSignatureField,
  pngDataPrefix,
  readContractField,
  withAutomaticValues,
  type ContractField,
  type ContractRecord,
} from '@/features/contracts/contract';
import { readDate } from '@/utils/dateUtils';
import { createHash } from 'node:crypto';
import { calls, open, refuse, withFile, type Call } from '../../call';
import { fileNotFound, pdfResponse, storedPdf } from '../../files/downloads';
import { readPicture } from '../../files/pictures';
import { TemplateFailure } from '../../prints/print';
import { kind, type Stored } from '../../records';
import { takeDueSteps } from '../../store/orderSteps';
import { fieldsOf, partyA, printContract, titleOf } from './contractDocument';
import { contracts, randomFileName, signedDocuments, statusOf, type Contract } from './contractRecords';

/** A passed SMS check. It allows one finish, which removes it. */
interface CodeCheck extends Stored {
  userOpenid: string;
  codeHash: string;
}

const codeChecks = kind<CodeCheck>('contractCodeCheck', undefined, ['userOpenid']);

const contractPurpose = '4';

function checkCode(call: Call): boolean {
  const { userOpenid, phonenumber } = call.account;
  if (call.text('phone') !== phonenumber) refuse('请使用账号绑定的手机号', 403);
  const code = call.text('inputCode');
  const check = { userOpenid, codeHash: createHash('sha256').update(code).digest('base64url') };
  if (call.smsCodes.accept(contractPurpose, phonenumber, code, call.address, call.now))
    call.records(codeChecks).add(check);
  // A code is used up by its first check, so a repeated request is answered from the stored check.
  return call.records(codeChecks).find(check) !== undefined;
}

function sentContract(contract: Contract, now: Date): ContractRecord {
  const { id, terms, createTime, unsignedFile, signedFile } = contract;
  return {
    id,
    contractName: titleOf(terms),
    createTime,
    isStatus: statusOf(contract, now),
    contractBeforeUrl: `/system/contracts/${id}/${unsignedFile}`,
    contractAfterUrl: signedFile && `/system/contracts/${id}/${signedFile}`,
    name: partyA,
    fields: fieldsOf(terms),
  };
}

/** The pixels of the largest signature, which are those of a large tablet's screen. A small file can hold far more. */
const mostPixels = 8_000_000;

function isSignature(value: string): boolean {
  if (!value.startsWith(pngDataPrefix)) return false;
  // The header says all that is asked here, and decoding a large picture takes long.
  const header = value.slice(pngDataPrefix.length, pngDataPrefix.length + 100);
  const picture = readPicture(Buffer.from(header, 'base64'));
  return picture?.format === 'png' && picture.width * picture.height <= mostPixels;
}

const refuseSignature = () => refuse('签名图片有误，请重新签名', 400);

/** Only the picture is taken from the request. The box is the service's own. */
function signed(sent: ContractField[], field: ContractField): ContractField {
  const [given, ...others] = sent.filter(({ id }) => String(id) === String(field.id));
  if (!given?.value) return refuse('请先完成所有签名', 400);
  return others.length === 0 && isSignature(given.value)
    ? { ...field, value: given.value }
    : refuseSignature();
}

/** The contract that is to be signed, and the SMS check that allows it. Returns undefined if it is signed already. */
function unsigned(call: Call): { contract: Contract; check: CodeCheck } | undefined {
  // A refund that has fallen due since the contract was opened makes it void.
  takeDueSteps(call);
  const contract = call.owned(contracts, 'signId');
  const status = statusOf(contract, call.now);
  if (status === contractStatus.signed) return undefined;
  if (status !== contractStatus.waiting)
    refuse(status === contractStatus.expired ? '合同已过期' : '合同已废弃', CONTRACT_CLOSED);
  const { userOpenid } = contract;
  const check = call.records(codeChecks).find({ userOpenid });
  return { contract, check: check ?? refuse('请先完成短信验证', CODE_CHECK_NEEDED) };
}

/** Makes the signed PDF. The other fields are the service's own. `write` fills a signature box. */
const printSigned = (contract: Contract, day: Date, write: (field: ContractField) => ContractField) =>
  printContract(
    contract,
    withAutomaticValues(
      fieldsOf(contract.terms).map((field) => (isSignatureField(field) ? write(field) : field)),
      partyA,
      day,
    ),
  );

/** The PDF takes a moment, in which another phone may have signed the contract. */
async function sign(call: Call, contract: Contract): Promise<boolean> {
  const sent = call.list('fields').map(readContractField);
  const file = await printSigned(contract, call.now, (field) => signed(sent, field)).catch(
    (failure: unknown) => {
      if (failure instanceof TemplateFailure) return refuseSignature();
      throw failure;
    },
  );
  return call.store.transaction(() => {
    const found = unsigned(call);
    if (!found) return true;
    const { id, userOpenid } = found.contract;
    call.records(codeChecks).remove(found.check.id);
    const document = call.records(signedDocuments).add({ userOpenid, name: randomFileName() });
    call.store.files.write(document, file);
    call.records(contracts).change(id, { status: contractStatus.signed, signedFile: document.name });
    return true;
  });
}

function finish(call: Call): boolean | Promise<boolean> {
  const found = unsigned(call);
  return found ? sign(call, found.contract) : true;
}

/** A sample has the student's printed name in place of handwriting. */
const printSample = (contract: Contract) =>
  printSigned(contract, readDate(contract.createTime), (field) => ({
    ...field,
    value: contract.terms.studentName,
  }));

async function file(call: Call): Promise<Response> {
  const contract = call.records(contracts).get(call.number('id'));
  const name = call.text('name');
  if (name === contract?.unsignedFile) return pdfResponse(await printContract(contract));
  if (name !== contract?.signedFile) return fileNotFound();
  const document = call.records(signedDocuments).find({ name });
  if (!document) return pdfResponse(await printSample(contract));
  if (document.content) {
    call.store.files.write(document, Buffer.from(document.content, 'base64'));
    call.records(signedDocuments).change(document.id, { content: undefined });
  }
  return storedPdf(call.store.files.pathOf(document));
}

export default calls({
  'POST /api/contract/userSignRecord/pageByItems/:page/:size': (call) => {
    // The due steps issue the contract of a payment that the app could not report, and void those of refunded orders.
    takeDueSteps(call);
    const own = call.records(contracts).where({ userOpenid: call.owner() });
    return call.page(own.map((contract) => sentContract(contract, call.now)));
  },
  'POST /user/code/veryContractCode': checkCode,
  'POST /api/contract/userSignRecord/finishSignContract': withFile(finish),
  'GET /contracts/:id/:name': open(file),
});
