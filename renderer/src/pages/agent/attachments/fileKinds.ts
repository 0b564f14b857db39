/**
 * Sorts files into pictures, PDFs, texts, Word, PowerPoint and spreadsheet files by reported MIME
 * type, by extension or by both. The predicates and the file picker's accept string draw on the
 * same extension lists, so an extension added to a list reaches both.
 */
type NamedFile = Pick<File, 'name' | 'type'>;

const OFFICE = 'application/vnd.openxmlformats-officedocument.';
export const PDF_MIME = 'application/pdf';
export const DOCX_MIME = `${OFFICE}wordprocessingml.document`;
export const PPTX_MIME = `${OFFICE}presentationml.presentation`;
export const XLSX_MIME = `${OFFICE}spreadsheetml.sheet`;

export const TEXT_EXT = (
  'txt md markdown csv tsv log json jsonl yaml yml xml html htm toml ini conf env properties sql sh ps1 py ' +
  'js ts tsx jsx css java kt go rs rb php c h cpp hpp cs swift tf hcl tfvars'
).split(' ');
export const SHEET_EXT = ['xlsx', 'xlsm', 'xlsb', 'xls', 'ods'];

export const ATTACH_ACCEPT = [
  'image/*',
  PDF_MIME,
  ...['docx', 'pptx', ...SHEET_EXT, ...TEXT_EXT].map(extension => `.${extension}`),
].join(',');

/**
 * What follows the last dot, in lower case: "Report.final.XLSX" gives "xlsx". A name without a dot
 * gives an empty string, which is in neither extension list.
 */
const ext = ({ name }: NamedFile) => /\.([^.]*)$/.exec(name)?.[1]?.toLowerCase() ?? '';

export const isImage = ({ type }: NamedFile): boolean => type.startsWith('image/');
export const isPdf = ({ type }: NamedFile): boolean => type === PDF_MIME;
/**
 * The extension decides where a browser reports no type or an unrelated one, such as video/mp2t
 * for .ts.
 */
export const isTextFile = (file: NamedFile): boolean => file.type.startsWith('text/') || TEXT_EXT.includes(ext(file));
export const isDocx = (file: NamedFile): boolean => file.type === DOCX_MIME || ext(file) === 'docx';
export const isPptx = (file: NamedFile): boolean => file.type === PPTX_MIME || ext(file) === 'pptx';
export const isSpreadsheet = (file: NamedFile): boolean => file.type === XLSX_MIME || SHEET_EXT.includes(ext(file));

/** The chat takes it. */
export const isAttachable = (file: NamedFile): boolean =>
  [isImage, isPdf, isTextFile, isDocx, isPptx, isSpreadsheet].some(isKind => isKind(file));
