@echo off
rem For friends on the same network. The window stays open, also when the servers cannot start.
"%~dp0Hexmarch.Servers.exe" --listen 0.0.0.0:9100 %*
pause
