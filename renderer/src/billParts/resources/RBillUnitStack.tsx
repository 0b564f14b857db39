/** The quantities of a charge item, as the tables of usage show them. */
export { UnitStack as RBillUnitStack } from '#page/components/table/UnitStack.tsx';
