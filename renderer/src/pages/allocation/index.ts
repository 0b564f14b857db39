// What other features use of cost allocation.

export { MountPointViewModal } from './ruleset/MountPointViewModal.tsx';
export { RulesetViewModal } from './ruleset/RulesetViewModal.tsx';
