import { Check, ChevronRight } from 'lucide-react';
import { DropdownMenu as MenuPrimitive } from 'radix-ui';
import type { ComponentProps } from 'react';
import { cn } from './classNames.ts';
import { MenuPresence } from './menuRegistry.ts';
import { usePageZoom } from './pageZoom.ts';

export const DropdownMenu = MenuPrimitive.Root;
export const DropdownMenuTrigger = MenuPrimitive.Trigger;
export const DropdownMenuRadioGroup = MenuPrimitive.RadioGroup;
export const DropdownMenuSub = MenuPrimitive.Sub;

const ROOM = 'var(--radix-dropdown-menu-content-available-height)';

const panel = cn(
  'z-401 overflow-x-hidden overflow-y-auto rounded-card border border-border bg-popover p-1 text-body text-foreground',
  'app-no-drag shadow-float outline-none transition-opacity duration-120 starting:opacity-0',
);

const row = cn(
  'relative flex min-h-8 items-center gap-2 rounded-control px-2 py-1 outline-none data-highlighted:bg-accent',
  'data-disabled:pointer-events-none data-disabled:opacity-50 [&_svg]:size-4 [&_svg]:shrink-0',
);

export function DropdownMenuContent({
  className,
  sideOffset = 6,
  style,
  children,
  ...props
}: ComponentProps<typeof MenuPrimitive.Content>) {
  const zoomed = usePageZoom(ROOM, style);
  return (
    <MenuPrimitive.Portal>
      <MenuPrimitive.Content
        sideOffset={sideOffset}
        collisionPadding={8}
        className={cn(panel, 'max-h-(--radix-dropdown-menu-content-available-height) min-w-44', className)}
        style={zoomed}
        {...props}
      >
        <MenuPresence />
        {children}
      </MenuPrimitive.Content>
    </MenuPrimitive.Portal>
  );
}

export function DropdownMenuLabel({ className, ...props }: ComponentProps<typeof MenuPrimitive.Label>) {
  return (
    <MenuPrimitive.Label
      className={cn('px-2 pt-2 pb-1 text-[11px] leading-4 font-medium text-muted-foreground uppercase', className)}
      {...props}
    />
  );
}

export function DropdownMenuItem({ className, ...props }: ComponentProps<typeof MenuPrimitive.Item>) {
  return <MenuPrimitive.Item className={cn(row, className)} {...props} />;
}

export function DropdownMenuRadioItem({
  className,
  children,
  ...props
}: ComponentProps<typeof MenuPrimitive.RadioItem>) {
  return (
    <MenuPrimitive.RadioItem className={cn(row, 'pl-8', className)} {...props}>
      <MenuPrimitive.ItemIndicator className="absolute left-2 flex text-brand">
        <Check aria-hidden />
      </MenuPrimitive.ItemIndicator>
      {children}
    </MenuPrimitive.RadioItem>
  );
}

export function DropdownMenuSeparator({ className, ...props }: ComponentProps<typeof MenuPrimitive.Separator>) {
  return <MenuPrimitive.Separator className={cn('-mx-1 my-1 h-px bg-rule', className)} {...props} />;
}

export function DropdownMenuSubTrigger({
  className,
  inset = false,
  children,
  ...props
}: ComponentProps<typeof MenuPrimitive.SubTrigger> & { inset?: boolean }) {
  return (
    <MenuPrimitive.SubTrigger className={cn(row, 'data-[state=open]:bg-accent', inset && 'pl-8', className)} {...props}>
      {children}
      <ChevronRight aria-hidden className="ml-auto text-muted-foreground" />
    </MenuPrimitive.SubTrigger>
  );
}

export function DropdownMenuSubContent({
  className,
  style,
  ...props
}: ComponentProps<typeof MenuPrimitive.SubContent>) {
  const zoomed = usePageZoom(ROOM, style);
  return (
    <MenuPrimitive.Portal>
      <MenuPrimitive.SubContent
        sideOffset={4}
        collisionPadding={8}
        className={cn(panel, 'max-h-(--radix-dropdown-menu-content-available-height) min-w-36', className)}
        style={zoomed}
        {...props}
      />
    </MenuPrimitive.Portal>
  );
}
